import type { Wording } from './wording'

/** The scales that nearly every survey has, in languages without ready-made ones of their own. */
export const FURTHER: Wording = {
  twoSided: [
    // Russian and Ukrainian, whose words also tell who answers
    {
      ends: 'не согласен/согласен, не согласна/согласна, не доволен/доволен, недоволен/доволен, не довольна/довольна, недовольна/довольна, не удовлетворён/удовлетворён, не удовлетворена/удовлетворена, маловероятно/вероятно, сложно/легко, трудно/легко',
      steps: [
        'полностью ~|совершенно ~|абсолютно ~|категорически ~|совсем ~|очень ~|крайне ~, ~|скорее ~',
      ],
      middle:
        'затрудняюсь ответить|трудно сказать|нейтрально|ни да ни нет|и да и нет|и + и -|ни + ни -|отчасти + отчасти -',
    },
    {
      ends: 'не погоджуюся/погоджуюся, не згоден/згоден, не згодна/згодна, не задоволений/задоволений, незадоволений/задоволений, не задоволена/задоволена, незадоволена/задоволена, малоймовірно/ймовірно, складно/легко, важко/легко',
      steps: [
        'повністю ~|абсолютно ~|зовсім ~|цілком ~|дуже ~|вкрай ~, ~|скоріше ~|радше ~|швидше ~',
      ],
      middle: 'важко сказати|нейтрально|ні так ні ні|і так і ні|і + і -|ні + ні -',
    },
  ],
  oneSided: [],
  fixed: [
    // Swedish, Danish, Norwegian, Finnish
    'instämmer inte alls|håller inte alls med|stämmer inte alls, instämmer inte|instämmer delvis inte|håller inte med|stämmer dåligt, (varken eller|varken instämmer eller tar avstånd|neutral), instämmer|instämmer delvis|håller med|stämmer ganska bra, instämmer helt|håller helt med|stämmer helt|stämmer mycket bra',
    'mycket missnöjd, missnöjd|ganska missnöjd, (varken nöjd eller missnöjd|varken eller|neutral), nöjd|ganska nöjd, mycket nöjd',
    'mycket osannolikt, osannolikt|ganska osannolikt, (varken eller|neutral), sannolikt|ganska sannolikt, mycket sannolikt',
    'aldrig, sällan, ibland, ofta, alltid',
    'helt uenig|meget uenig|svært uenig, uenig|delvist uenig|delvis uenig|litt uenig, (hverken enig eller uenig|verken enig eller uenig|hverken eller|verken eller|neutral|nøytral), enig|delvist enig|delvis enig|litt enig, helt enig|meget enig|svært enig',
    'meget utilfreds, utilfreds, (hverken tilfreds eller utilfreds|hverken eller|neutral), tilfreds, meget tilfreds',
    'svært misfornøyd|veldig misfornøyd, misfornøyd, (verken fornøyd eller misfornøyd|verken eller|nøytral), fornøyd, svært fornøyd|veldig fornøyd',
    'aldrig, sjældent, nogle gange|af og til, ofte, altid',
    'aldri, sjelden, noen ganger|av og til, ofte, alltid',
    'täysin eri mieltä, jokseenkin eri mieltä|eri mieltä, (ei samaa eikä eri mieltä|en samaa enkä eri mieltä|neutraali), jokseenkin samaa mieltä|samaa mieltä, täysin samaa mieltä',
    'erittäin tyytymätön, tyytymätön|melko tyytymätön, (en tyytyväinen enkä tyytymätön|ei tyytyväinen eikä tyytymätön|neutraali), tyytyväinen|melko tyytyväinen, erittäin tyytyväinen',
    'en koskaan|ei koskaan, harvoin, joskus|silloin tällöin, usein, aina',
    'mycket dålig|mycket dåligt|mycket dåliga, dålig|dåligt|dåliga, (varken bra eller dålig|varken bra eller dåligt|varken eller|okej|neutral), bra, mycket bra|utmärkt',
    'meget dårlig|meget dårligt, dårlig|dårligt, (hverken god eller dårlig|middel|ok|neutral), god|godt, meget god|meget godt|fremragende',
    'svært dårlig|veldig dårlig, dårlig, (verken god eller dårlig|middels|ok|nøytral), god|bra, svært god|svært bra|veldig god|veldig bra',
    'erittäin huono, huono|melko huono, (kohtalainen|tyydyttävä|keskinkertainen), hyvä|melko hyvä, erittäin hyvä|erinomainen',

    // Polish, Czech, Slovak, Hungarian, Romanian
    'zdecydowanie się nie zgadzam|zdecydowanie nie zgadzam się, nie zgadzam się|raczej się nie zgadzam|raczej nie zgadzam się, (ani się zgadzam ani się nie zgadzam|ani się zgadzam ani nie zgadzam|nie mam zdania|ani tak ani nie|trudno powiedzieć|neutralnie), zgadzam się|raczej się zgadzam|raczej zgadzam się, zdecydowanie się zgadzam|zdecydowanie zgadzam się',
    'zdecydowanie nie, raczej nie, (ani tak ani nie|trudno powiedzieć), raczej tak, zdecydowanie tak',
    'bardzo niezadowolony|bardzo niezadowolona, niezadowolony|niezadowolona|raczej niezadowolony, (ani zadowolony ani niezadowolony|neutralny|neutralnie), zadowolony|zadowolona|raczej zadowolony, bardzo zadowolony|bardzo zadowolona',
    'nigdy, rzadko, czasami|czasem, często, zawsze',
    'rozhodně nesouhlasím|zcela nesouhlasím, spíše nesouhlasím|nesouhlasím, (ani souhlasím ani nesouhlasím|ani souhlas ani nesouhlas|nevím|neutrální), spíše souhlasím|souhlasím, rozhodně souhlasím|zcela souhlasím',
    'rozhodně ne, spíše ne, spíše ano, rozhodně ano',
    'velmi nespokojen|velmi nespokojený|velmi nespokojená, nespokojen|nespokojený|nespokojená|spíše nespokojen, (ani spokojen ani nespokojen|neutrální), spokojen|spokojený|spokojená|spíše spokojen, velmi spokojen|velmi spokojený|velmi spokojená',
    'nikdy, zřídka|málokdy, někdy|občas, často, vždy',
    'vôbec nesúhlasím|rozhodne nesúhlasím, nesúhlasím|skôr nesúhlasím, (ani súhlasím ani nesúhlasím|neutrálne), súhlasím|skôr súhlasím, úplne súhlasím|rozhodne súhlasím',
    'egyáltalán nem értek egyet, nem értek egyet|inkább nem értek egyet, (egyet is értek meg nem is|semleges), egyetértek|inkább egyetértek, teljesen egyetértek|teljes mértékben egyetértek',
    'nagyon elégedetlen|teljesen elégedetlen, elégedetlen|inkább elégedetlen, (semleges|közömbös|elégedett is meg nem is|közepesen elégedett), elégedett|inkább elégedett, nagyon elégedett|teljesen elégedett',
    'soha, ritkán, néha|időnként, gyakran, mindig',
    'dezacord total, dezacord, (nici acord nici dezacord|neutru), acord, acord total',
    'foarte nemulțumit, nemulțumit, (neutru), mulțumit, foarte mulțumit',
    'niciodată, rar|rareori, uneori|câteodată, des|adesea|deseori, întotdeauna|mereu',
    'bardzo źle|bardzo zły|bardzo zła, źle|zły|zła, (średnio|średni|średnia|przeciętnie|przeciętny|przeciętna), dobrze|dobry|dobra, bardzo dobrze|bardzo dobry|bardzo dobra|świetnie|doskonale',
    'velmi špatné|velmi špatná|velmi špatný|velmi špatně, špatné|špatná|špatný|špatně, (průměrné|průměrná|průměrný|průměrně), dobré|dobrá|dobrý|dobře, velmi dobré|velmi dobrá|velmi dobrý|velmi dobře|výborné|výborná|výborný|výborně',
    'veľmi zlé|veľmi zlá|veľmi zlý, zlé|zlá|zlý, (priemerné|priemerná|priemerný), dobré|dobrá|dobrý, veľmi dobré|veľmi dobrá|veľmi dobrý|výborné|výborná|výborný',
    'nagyon rossz, rossz, (közepes|átlagos), jó, nagyon jó|kiváló',
    'foarte slab|foarte slabă, slab|slabă, (mediu|medie|satisfăcător|satisfăcătoare), bun|bună, foarte bun|foarte bună|excelent|excelentă',

    // Turkish, Greek, Russian, Ukrainian
    'kesinlikle katılmıyorum|hiç katılmıyorum, katılmıyorum, (kararsızım|ne katılıyorum ne katılmıyorum), katılıyorum, kesinlikle katılıyorum|tamamen katılıyorum',
    'hiç memnun değilim, memnun değilim, (kararsızım|ne memnunum ne değilim), memnunum, çok memnunum',
    'hiçbir zaman|asla, nadiren, bazen|ara sıra, sık sık|çoğu zaman|genellikle, her zaman',
    'διαφωνώ απόλυτα, διαφωνώ|μάλλον διαφωνώ, (ούτε συμφωνώ ούτε διαφωνώ|ουδέτερος|ουδέτερο), συμφωνώ|μάλλον συμφωνώ, συμφωνώ απόλυτα',
    'πολύ δυσαρεστημένος|πολύ δυσαρεστημένη, δυσαρεστημένος|δυσαρεστημένη, (ουδέτερος|ουδέτερη|ουδέτερο|ούτε ικανοποιημένος ούτε δυσαρεστημένος|ούτε ικανοποιημένη ούτε δυσαρεστημένη), ικανοποιημένος|ικανοποιημένη, πολύ ικανοποιημένος|πολύ ικανοποιημένη',
    'ποτέ, σπάνια, μερικές φορές|κάποιες φορές, συχνά, πάντα',
    'никогда, редко, иногда, часто, всегда',
    'ніколи, рідко, іноді|інколи, часто, завжди',
    'çok kötü, kötü, (orta|idare eder|ne iyi ne kötü), iyi, çok iyi|mükemmel',
    'πολύ κακή|πολύ κακό|πολύ κακός|πολύ κακά, κακή|κακό|κακός|κακά, (μέτρια|μέτριο|μέτριος), καλή|καλό|καλός|καλά, πολύ καλή|πολύ καλό|πολύ καλός|πολύ καλά|εξαιρετική|εξαιρετικό',
    'очень плохо|ужасно|очень плохой|очень плохая, плохо|плохой|плохая, (удовлетворительно|средне|нормально|средний|средняя), хорошо|хороший|хорошая, отлично|очень хорошо|отличный|отличная|очень хороший|очень хорошая',
    'дуже погано, погано, (задовільно|нормально|середньо), добре, відмінно|дуже добре',

    // Japanese, Chinese, Korean, Arabic
    'まったくそう思わない|全くそう思わない, そう思わない|あまりそう思わない, (どちらともいえない|どちらとも言えない|どちらでもない), そう思う|ややそう思う|まあそう思う, とてもそう思う|非常にそう思う|強くそう思う',
    '非常に不満|とても不満|大変不満, 不満|やや不満, (どちらでもない|どちらともいえない|どちらとも言えない|普通), 満足|やや満足, 非常に満足|とても満足|大変満足',
    'まったくない|全くない, めったにない|ほとんどない|あまりない, ときどき|時々|たまに, よく|よくある|しばしば, いつも',
    '非常不同意|完全不同意, 不同意|比较不同意, (一般|中立|不确定), 同意|比较同意, 非常同意|完全同意',
    '非常不满意|很不满意, 不满意|比较不满意, (一般|中立), 满意|比较满意, 非常满意|很满意',
    '从不|从来不|从未, 很少, 有时|有时候, 经常|常常, 总是',
    '전혀 그렇지 않다|전혀 동의하지 않음, 그렇지 않다|동의하지 않음, (보통이다|보통), 그렇다|동의함, 매우 그렇다|매우 동의함',
    '매우 불만족, 불만족, (보통이다|보통), 만족, 매우 만족',
    'とても悪い|非常に悪い, 悪い|やや悪い, (普通|ふつう|どちらでもない|どちらともいえない), 良い|よい|やや良い|まあ良い, とても良い|とてもよい|非常に良い',
    '很差|非常差, 差|较差|不好, (一般|中等|还可以), 好|较好|良好, 很好|非常好|优秀',
    '매우 나쁨|매우 나쁘다, 나쁨|나쁘다, (보통|보통이다), 좋음|좋다, 매우 좋음|매우 좋다',
    '전혀 중요하지 않음|전혀 중요하지 않다, 중요하지 않음|중요하지 않다|별로 중요하지 않음, (보통|보통이다), 중요함|중요하다, 매우 중요함|매우 중요하다',
    '전혀|전혀 없음|전혀 안 함, 드물게|거의 없음|거의 안 함, 가끔|때때로, 자주, 항상|매번',
    'سيئ جدا, سيئ, (متوسط|مقبول), جيد, جيد جدا|ممتاز',
    'لا أوافق بشدة|أعارض بشدة|غير موافق بشدة|غير موافق تماما, لا أوافق|أعارض|غير موافق, (محايد), أوافق|موافق, أوافق بشدة|موافق بشدة|موافق تماما',
    'غير راض تماما|غير راض على الإطلاق|غير راض أبدا|غير راض جدا, غير راض, (محايد), راض|راضي, راض تماما|راض جدا|راضي جدا',
    'غير مهم إطلاقا|غير مهم على الإطلاق|غير مهم أبدا, غير مهم|قليل الأهمية, (متوسط الأهمية|محايد), مهم, مهم جدا',
    'أبدا, نادرا, أحيانا, غالبا, دائما',

    // Vietnamese
    'hoàn toàn không đồng ý|rất không đồng ý, không đồng ý, (trung lập|bình thường|không ý kiến|phân vân), đồng ý, hoàn toàn đồng ý|rất đồng ý',
    'rất không hài lòng|hoàn toàn không hài lòng, không hài lòng, (bình thường|trung lập), hài lòng, rất hài lòng|hoàn toàn hài lòng',
    'không bao giờ|chưa bao giờ, hiếm khi, thỉnh thoảng|đôi khi, thường xuyên|thường, luôn luôn|luôn',
    'rất kém|rất tệ, kém|tệ, (trung bình|bình thường), tốt, rất tốt|xuất sắc',
    'không quan trọng|hoàn toàn không quan trọng, ít quan trọng, (bình thường), quan trọng, rất quan trọng',

    // Croatian, Serbian, Slovene, Lithuanian, Latvian, Estonian, Catalan
    'uopće se ne slažem|uopšte se ne slažem|u potpunosti se ne slažem, ne slažem se|uglavnom se ne slažem, (niti se slažem niti se ne slažem|niti niti|neutralno), slažem se|uglavnom se slažem, u potpunosti se slažem|potpuno se slažem',
    'sploh se ne strinjam|nikakor se ne strinjam, se ne strinjam|ne strinjam se, (niti se strinjam niti se ne strinjam|niti niti|neodločen), se strinjam|strinjam se, popolnoma se strinjam|povsem se strinjam',
    'visiškai nesutinku, nesutinku|iš dalies nesutinku, (nei sutinku nei nesutinku|neutralu), sutinku|iš dalies sutinku, visiškai sutinku',
    'pilnīgi nepiekrītu, nepiekrītu|drīzāk nepiekrītu, (ne piekrītu ne nepiekrītu|neitrāli), piekrītu|drīzāk piekrītu, pilnīgi piekrītu',
    'ei nõustu üldse|üldse ei nõustu, ei nõustu|pigem ei nõustu, (nii ja naa|neutraalne), nõustun|pigem nõustun, nõustun täielikult|täiesti nõustun',
    'gens d’acord|gens satisfet|gens satisfeta, poc d’acord|poc satisfet|poc satisfeta, (ni satisfet ni insatisfet|ni d’acord ni en desacord|neutral), bastant d’acord|bastant satisfet|bastant satisfeta, molt d’acord|molt satisfet|molt satisfeta',
    'totalment en desacord|molt en desacord, en desacord, (ni d’acord ni en desacord|neutral), d’acord, totalment d’acord|molt d’acord',
    'molt insatisfet|molt insatisfeta, insatisfet|insatisfeta, (ni satisfet ni insatisfet|neutral|indiferent), satisfet|satisfeta, molt satisfet|molt satisfeta',
    'mai, gairebé mai|rarament|poques vegades, de vegades|a vegades|algunes vegades, sovint, sempre',

    // How strong, and how high
    'keine, leichte, (mäßige|mittlere), starke, sehr starke',
    'niski|niska|niskie, średni|średnia|średnie, wysoki|wysoka|wysokie',
    'низкий|низкая|низкое, средний|средняя|среднее, высокий|высокая|высокое',
    'düşük, orta, yüksek',
    '低い, 普通, 高い',
    '없음, 약간, 보통, 심함',

    // Indonesian, Thai, Hindi, Persian
    'sangat tidak mungkin, tidak mungkin, (ragu-ragu|netral|tidak yakin), mungkin, sangat mungkin',
    'ไม่เห็นด้วยอย่างยิ่ง|ไม่เห็นด้วยอย่างมาก, ไม่เห็นด้วย, (เฉยๆ|เฉย ๆ|ไม่แน่ใจ|ปานกลาง), เห็นด้วย, เห็นด้วยอย่างยิ่ง|เห็นด้วยอย่างมาก',
    'ไม่พอใจมาก|ไม่พอใจมากที่สุด|ไม่พอใจอย่างยิ่ง, ไม่พอใจ, (เฉยๆ|เฉย ๆ|ปานกลาง), พอใจ, พอใจมาก|พอใจมากที่สุด|พอใจอย่างยิ่ง',
    'น้อยที่สุด, น้อย, (ปานกลาง), มาก, มากที่สุด',
    'ไม่เคย|ไม่เคยเลย, นานๆ ครั้ง|นาน ๆ ครั้ง, บางครั้ง, บ่อยครั้ง|บ่อยๆ|บ่อย ๆ|บ่อย, เป็นประจำ|ทุกครั้ง|เสมอ',
    'แย่มาก, แย่, (พอใช้|ปานกลาง), ดี, ดีมาก',
    'बिल्कुल असहमत|पूरी तरह असहमत|पूर्णतः असहमत|दृढ़ता से असहमत, असहमत, (तटस्थ), सहमत, पूरी तरह सहमत|पूर्णतः सहमत|दृढ़ता से सहमत',
    'बहुत असंतुष्ट, असंतुष्ट, (तटस्थ), संतुष्ट, बहुत संतुष्ट',
    'कभी नहीं, शायद ही कभी|कभी कभार, कभी-कभी|कभी कभी, अक्सर, हमेशा',
    'बहुत खराब, खराब, (ठीक|औसत), अच्छा, बहुत अच्छा',
    'کاملا مخالفم|کاملاً مخالفم|کاملا مخالف, مخالفم|مخالف, (نظری ندارم|بی‌نظر|ممتنع), موافقم|موافق, کاملا موافقم|کاملاً موافقم|کاملا موافق',
    'خیلی کم, کم, (متوسط), زیاد, خیلی زیاد',
    'خیلی ناراضی|کاملا ناراضی, ناراضی, (متوسط|بی‌نظر), راضی, خیلی راضی|کاملا راضی',
    'هرگز, به ندرت|به‌ندرت, گاهی|گاهی اوقات, اغلب, همیشه',
  ],
}

/**
 * The points by which most people ask how important something is, and the like: `~` is any such word.
 * `degrees.ts` has all others, too, but can't tell which of them were offered.
 */
export const FURTHER_DEGREES: readonly string[] = [
  'inte alls ~, mindre ~|inte så ~|lite ~, ganska ~, mycket ~',
  'slet ikke ~|overhovedet ikke ~, mindre ~|ikke særlig ~|lidt ~, ret ~|ganske ~, meget ~',
  'slett ikke ~|overhodet ikke ~, mindre ~|lite ~|litt ~, ganske ~|nokså ~, svært ~|veldig ~',
  'ei lainkaan ~|ei ollenkaan ~, vähän ~|ei kovin ~|hieman ~, melko ~, erittäin ~|hyvin ~',
  'zupełnie nie~|w ogóle nie~|wcale nie~, mało ~|raczej nie~|niezbyt ~, ~|dość ~|raczej ~, bardzo ~',
  'vůbec není ~|vůbec ne~|zcela ne~, málo ~|nepříliš ~|spíše ne~, ~|docela ~|spíše ~, velmi ~',
  'egyáltalán nem ~, kevésbé ~|nem túl ~|kissé ~, ~|eléggé ~, nagyon ~',
  'deloc ~, puțin ~|nu foarte ~, ~|destul de ~, foarte ~',
  'hiç ~ değil, az ~|biraz ~|pek ~ değil, ~|oldukça ~, çok ~',
  'καθόλου ~, λίγο ~|όχι πολύ ~, αρκετά ~|~, πολύ ~',
  'καθόλου ~, λίγο ~, μέτρια ~, αρκετά ~|~, πολύ ~|πάρα πολύ ~',
  'совсем не ~|совершенно не ~|вообще не ~, не очень ~|мало ~|скорее не ~, ~|скорее ~|довольно ~, очень ~',
  '全く~でない|まったく~でない|全く~ではない, あまり~でない|あまり~ではない, やや~|まあ~|~, とても~|非常に~',
  '完全不~|根本不~|一点也不~, 不太~|不~, ~|比较~, 非常~|很~|十分~',
]
