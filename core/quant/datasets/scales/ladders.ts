/*
 * Puts a form's answers in order from low to high by finding one ladder of known wordings that
 * holds them all, such as clothing sizes, schooling, how often, how good or how old. The ladders
 * are written as plain strings and turned into lookup maps from name to place on the first call
 * that needs them; later calls share those maps. A call then takes the first ladder that knows
 * every answer, and sorts by place if no two answers share a step. Anything else gives null, so a
 * caller can tell "no known order" from an order. Answers must already have gone through
 * `pointOf`, as the names in the maps have.
 */
import { listed } from '../../model/answers'
import { pointOf } from './point-of'

/**
 * Steps that stand in this order, whichever of them a form offers: sizes, and how long people went to school.
 * `a|b` are two names of one step.
 */
const LADDERS: readonly string[] = [
  '3xs|xxxs, 2xs|xxs, xs|extra small, s|small, m|medium, l|large, xl|extra large, 2xl|xxl, 3xl|xxxl, 4xl',
  "no schooling|no formal education|no qualifications|none, primary|primary school|primary education|elementary school|less than high school|no high school, some high school|middle school|lower secondary, high school|high school diploma|high school graduate|high school or equivalent|secondary|secondary school|secondary education|gcse|gcses, a levels|a-levels|upper secondary|sixth form, vocational|vocational training|vocational qualification|apprenticeship|trade school|technical training, some college|some university|some college no degree, associate degree|associate's degree|college|college diploma, bachelor|bachelor's|bachelor's degree|bachelors degree|undergraduate|undergraduate degree|university|university degree|degree|college degree, postgraduate|postgraduate degree|graduate degree|master|master's|master's degree|masters degree, phd|ph.d.|doctorate|doctoral degree|phd or higher",
  'keiner|kein abschluss|kein schulabschluss|ohne abschluss|ohne schulabschluss|(noch) kein abschluss, grundschule, hauptschule|hauptschulabschluss|volksschule|pflichtschule, realschule|realschulabschluss|mittlere reife|mittlerer schulabschluss, lehre|ausbildung|berufsausbildung|abgeschlossene berufsausbildung, fachabitur|fachhochschulreife, abitur|matura|hochschulreife|allgemeine hochschulreife, meister|techniker|fachschule, bachelor|fachhochschule, studium|hochschule|hochschulabschluss|universität|universitätsabschluss|master|master/diplom|diplom, promotion|doktor',
  'aucun diplôme|sans diplôme|aucun, école primaire|primaire|certificat d’études, collège|brevet|brevet des collèges, cap|cap/bep|bep|cap ou bep, lycée|bac|baccalauréat|niveau bac, bac +1, bac +2|bac+2|bts|dut|bts/dut, bac +3|bac+3|licence|bac +3/4|bac +3/+4, bac +4|bac+4, bac +5|bac+5|master|bac +5 et plus|bac +5 ou plus|bac+5 et plus, bac +8|bac+8|doctorat',
  'sin estudios|ninguno, primaria|educación primaria|estudios primarios, eso|secundaria|educación secundaria|estudios secundarios, preparatoria|bachillerato|bachiller, formación profesional|fp|técnico, universidad|grado|licenciatura|universitarios|estudios universitarios|título universitario, posgrado|postgrado|máster|maestría, doctorado',
  'nessuno|nessun titolo, licenza elementare|elementare|scuola primaria, licenza media|media|scuola media, diploma|diploma superiore|scuola superiore|maturità, laurea triennale|laurea, laurea magistrale|master, dottorato',
  'sem escolaridade|sem instrução, ensino fundamental incompleto, fundamental|ensino fundamental|ensino fundamental completo|ensino básico, ensino médio incompleto, médio|ensino médio|ensino médio completo|ensino secundário|secundário, ensino superior incompleto|superior incompleto, superior|superior completo|ensino superior|ensino superior completo|licenciatura|graduação, pós-graduação|mestrado, doutorado|doutoramento',
  'geen|geen diploma|basisonderwijs|lagere school, vmbo|mavo|vmbo/mavo, havo, vwo|havo/vwo, mbo, hbo|hbo-bachelor, wo|universiteit|hbo/wo, phd|gepromoveerd',
  'grundskola|grunnskole|grundskole|folkeskole, gymnasium|gymnasieskola|gymnasial utbildning|videregående|videregående skole|gymnasiet|gymnasial uddannelse, yrkeshögskola|fagskole|erhvervsuddannelse, högskola|universitet|högskola/universitet|högskola eller universitet|høgskole|høyskole|høyere utdanning|videregående uddannelse, forskarutbildning|doktorgrad|ph.d.',
  'peruskoulu, ammattikoulu|ammatillinen koulutus|ammatillinen tutkinto, lukio|ylioppilas, ammattikorkeakoulu|amk, yliopisto|ylempi korkeakoulututkinto, tohtori',
  'podstawowe, gimnazjalne, zawodowe|zasadnicze zawodowe, średnie, licencjat|wyższe licencjackie, wyższe|wyższe magisterskie|magister, doktorat',
  'základní|základné|zš, vyučen|vyučení|vyučen/a|středoškolské bez maturity|středoškolské bez maturity (vyučen), maturita|střední s maturitou|středoškolské s maturitou|středoškolské|stredoškolské|sš, vyšší odborné, vysokoškolské|vysokoškolské vzdělání|vš, doktorské',
  'nincs, általános iskola|alapfokú|8 általános, szakmunkás|szakiskola, középfokú|érettségi|középiskola, felsőfokú|főiskola|egyetem|diploma, phd|doktori',
  'ilkokul|ilköğretim, ortaokul, lise, ön lisans|yüksekokul, lisans|üniversite, yüksek lisans, doktora',
  'початкова, базова середня, середня|повна середня, професійна|професійно-технічна|середня спеціальна, неповна вища|бакалавр, вища|магістр, науковий ступінь',
  'без образование, начално, основно, средно|средно специално, бакалавър|висше, магистър, доктор',
  'osnovna škola, srednja škola, viša škola, fakultet|prvostupnik, magistar|magisterij, doktorat',
  'fără studii, școală primară|primară, școală generală|gimnaziu, școală profesională, liceu, postliceală, facultate|studii universitare|licență|universitate, master|masterat|studii postuniversitare, doctorat',
  'δημοτικό, γυμνάσιο, λύκειο, ιεκ|επαλ, πανεπιστήμιο|αει|τει|αει/τει, μεταπτυχιακό, διδακτορικό',
  'بدون تعليم|أمي, ابتدائي|ابتدائية, إعدادي|إعدادية|متوسط, ثانوي|ثانوية, دبلوم, جامعي|بكالوريوس, دراسات عليا|ماجستير, دكتوراه',
  'יסודית, תיכונית|תיכון|בגרות, על תיכונית, תואר ראשון, תואר שני, תואר שלישי|דוקטורט',
  'tiểu học, trung học cơ sở|thcs, trung học phổ thông|thpt, trung cấp, cao đẳng, đại học, sau đại học|thạc sĩ, tiến sĩ',
  'tidak sekolah, sd|sekolah dasar, smp, sma|smk|sma/smk, diploma|d3, s1|sarjana, s2|magister, s3|doktor',
  'начальное, основное|основное общее|неполное среднее, среднее|среднее общее, среднее специальное|среднее профессиональное, неоконченное высшее|незаконченное высшее|неполное высшее, высшее|бакалавриат, магистратура, учёная степень|аспирантура',
  '小学|小学校|小学及以下, 初中|中学|中学校|初中及以下, 高中|高校|高中/中专|中专|高等学校, 専門学校|大专|専門学校・短大, 短大|短期大学, 本科|大学|大学本科, 硕士|研究生|大学院|硕士及以上|研究生及以上|修士, 博士',
  '초등학교|초졸, 중학교|중졸, 고등학교|고졸, 전문대|전문대졸|전문대학, 대학교|대졸|대학교 졸업, 대학원|대학원 이상|석사, 박사',

  // How often, in words of any form
  'never|not at all|never or rarely|rarely or never, almost never|hardly ever|nearly never, rarely|seldom|very rarely, once in a while|occasionally|now and then|from time to time|a few times, sometimes|some days|some of the time, regularly, often|frequently|many times|fairly often, very often|very frequently, mostly|usually|most days|most of the time|generally, almost always|nearly always|almost every day|nearly every day, always|all the time|every day|daily|constantly|every time',
  'nie|niemals|gar nicht, fast nie|so gut wie nie, kaum|sehr selten, selten, gelegentlich|ab und zu|hin und wieder|manchmal mal, manchmal|teilweise, regelmäßig, oft|häufig|öfter, sehr oft|sehr häufig, meistens|meist|überwiegend|in der regel, fast immer|fast täglich|fast jeden tag, immer|ständig|täglich|jeden tag',
  'jamais, presque jamais, très rarement, rarement, occasionnellement|de temps en temps, parfois|quelquefois, régulièrement, souvent|fréquemment, très souvent, la plupart du temps|généralement|le plus souvent, presque toujours|presque tous les jours, toujours|tous les jours|systématiquement',
  'nunca|jamás, casi nunca, muy rara vez, rara vez|raramente|pocas veces, ocasionalmente|de vez en cuando, a veces|algunas veces, regularmente, a menudo|frecuentemente|con frecuencia|muchas veces, muy a menudo|muy frecuentemente, la mayoría de las veces|generalmente|normalmente, casi siempre|casi todos los días, siempre|todos los días',
  'mai, quasi mai, molto raramente, raramente|di rado, ogni tanto|occasionalmente, a volte|qualche volta|talvolta, regolarmente, spesso|frequentemente, molto spesso, di solito|il più delle volte|la maggior parte delle volte, quasi sempre|quasi ogni giorno, sempre|tutti i giorni|ogni giorno',
  'nunca, quase nunca, muito raramente, raramente|poucas vezes, ocasionalmente|de vez em quando, às vezes|algumas vezes|por vezes, regularmente, frequentemente|muitas vezes|com frequência, muito frequentemente, geralmente|na maioria das vezes, quase sempre|quase todos os dias, sempre|todos os dias',
  'nooit, bijna nooit, zelden, af en toe|nu en dan, soms, regelmatig, vaak, heel vaak|zeer vaak, meestal, bijna altijd|bijna elke dag, altijd|elke dag',
  'aldrig|aldri, nästan aldrig|næsten aldrig|nesten aldri, sällan|sjældent|sjelden, då och då|en gang imellem|av og til|af og til, ibland|nogle gange|noen ganger, regelbundet|jævnligt|regelmessig, ofta|ofte, mycket ofta|meget ofte|svært ofte, oftast|som regel, nästan alltid|næsten altid|nesten alltid, alltid|altid|varje dag|hver dag',
  'ei koskaan|en koskaan, harvoin, silloin tällöin, joskus, säännöllisesti, usein, yleensä, lähes aina, aina|joka päivä',
  'nigdy, prawie nigdy, rzadko, od czasu do czasu|okazjonalnie, czasami|czasem, regularnie, często, bardzo często, zazwyczaj|zwykle, prawie zawsze, zawsze|codziennie',
  'nikdy, skoro nikdy|téměř nikdy|takmer nikdy, zřídka|málokdy|zriedka, občas|příležitostně|príležitostne, někdy|niekedy, pravidelně|pravidelne, často, velmi často|veľmi často, většinou|obvykle|väčšinou|zvyčajne, téměř vždy|skoro vždy|takmer vždy, vždy|vždycky|denně',
  'soha, szinte soha, ritkán, néha|időnként|alkalmanként, rendszeresen, gyakran, általában, szinte mindig, mindig|minden nap',
  'niciodată, aproape niciodată, rar|rareori, ocazional|din când în când, uneori, regulat, des|deseori|frecvent, de obicei, aproape întotdeauna, întotdeauna|mereu|zilnic',
  'hiç|asla|hiçbir zaman, neredeyse hiç, nadiren, ara sıra, bazen, düzenli olarak, sık sık|sıklıkla, genellikle|çoğunlukla|çoğu zaman, neredeyse her zaman, her zaman|her gün',
  'ποτέ, σχεδόν ποτέ, σπάνια, πού και πού, μερικές φορές|κάποιες φορές, τακτικά, συχνά, πολύ συχνά, συνήθως, σχεδόν πάντα, πάντα|κάθε μέρα',
  'никогда, почти никогда, редко, время от времени|изредка, иногда, регулярно, часто, очень часто, обычно|в большинстве случаев, почти всегда, всегда|каждый день|постоянно',
  'никога, почти никога, рядко|много рядко, от време на време, понякога, редовно, често, много често, обикновено, почти винаги, винаги|постоянно|всеки ден',
  'nikad|nikada, gotovo nikad|gotovo nikada|skoro nikad|skoro nikada, rijetko|retko, povremeno, ponekad, redovito|redovno, često, vrlo često|veoma često, obično|uglavnom, gotovo uvijek|skoro uvek, uvijek|uvek|svaki dan',
  'nikoli, skoraj nikoli, redko, občasno, včasih|kdaj pa kdaj, redno, pogosto, zelo pogosto, običajno, skoraj vedno, vedno|vsak dan',
  'niekada, beveik niekada, retai, kartais, dažnai, labai dažnai, beveik visada, visada',
  'nekad, gandrīz nekad, reti, dažreiz|reizēm, bieži, ļoti bieži, gandrīz vienmēr, vienmēr',
  'mitte kunagi, peaaegu mitte kunagi, harva, mõnikord|vahel|aeg-ajalt, sageli|tihti, väga sageli|väga tihti, peaaegu alati, alati',
  'tidak pernah|belum pernah, hampir tidak pernah, jarang|jarang sekali, sesekali, kadang-kadang|kadang|terkadang, sering, sangat sering|sering sekali, biasanya, hampir selalu, selalu|setiap hari',
  'אף פעם|אף פעם לא|לעולם לא|מעולם לא, כמעט אף פעם|כמעט אף פעם לא, לעיתים רחוקות|לעתים רחוקות|לעיתים נדירות|לעתים נדירות, מדי פעם, לפעמים|לעיתים|לעתים, באופן קבוע, לעיתים קרובות|לעתים קרובות, בדרך כלל|לרוב, כמעט תמיד, תמיד|כל הזמן|כל יום',
  '从不|从来没有|从未|没有, 几乎从不, 很少|偶尔, 有时|有时候, 经常|常常, 通常, 几乎总是|几乎每天, 总是|每天|一直',
  '全くない|まったくない|全くしない|しない, ほとんどない|ほとんどしない|めったにない, たまに|たまにある|たまにする, 時々|ときどき|ときどきある|時々ある, よく|よくある|よくする|頻繁に, ほとんどいつも|ほぼ毎日, いつも|毎日',
  '전혀|전혀 안 함|전혀 없음, 거의 안 함|거의 없음|드물게, 가끔|때때로, 종종|자주, 거의 항상|거의 매일, 항상|매일',

  // How good
  'mycket dålig|mycket dåligt, dålig|dåligt, godtagbar|godtagbart|acceptabel|okej|medel|varken bra eller dålig, bra|god, mycket bra|mycket god, utmärkt',
  'سيئة جدا|سيئ جدا|سيء جدا, سيئة|سيئ|سيء|ضعيفة|ضعيف, متوسطة|متوسط|مقبولة|مقبول|عادية|عادي, جيدة|جيد, جيدة جدا|جيد جدا, ممتازة|ممتاز',
  'много лош|много лоша|много лошо|много зле, лош|лоша|лошо|зле|слаб|слаба|слабо, среден|средна|средно|задоволително, добър|добра|добро|добре, много добър|много добра|много добро|много добре, отличен|отлична|отлично',
  'vrlo loše|jako loše|veoma loše|vrlo loš, loše|loš, osrednje|srednje|prosječno|prosečno|osrednji, dobro|dobar, vrlo dobro|vrlo dobar|veoma dobro, odlično|izvrsno|odličan',
  'labai blogai|labai bloga, blogai|bloga, vidutiniškai|vidutiniška, gerai|gera, labai gerai|labai gera, puikiai|puiki',
  'ļoti slikti|ļoti slikta, slikti|slikta, vidēji|viduvēji, labi|laba, ļoti labi|ļoti laba, izcili|teicami',
  'väga halb|väga halvasti, halb|halvasti, keskmine|rahuldav, hea|hästi, väga hea|väga hästi, suurepärane',
  'sangat buruk|sangat jelek, buruk|jelek|kurang|kurang baik, cukup|biasa saja|sedang, baik|bagus, sangat baik|sangat bagus',
  'rất kém|rất tệ, kém|tệ, trung bình|bình thường|tạm được, khá, tốt, rất tốt, xuất sắc|tuyệt vời',
  'גרוע מאוד|גרועה מאוד|רע מאוד|לא טוב בכלל, גרוע|גרועה|רע|לא טוב|לא טובה, בינוני|בינונית|סביר|סבירה, טוב|טובה, טוב מאוד|טובה מאוד, מצוין|מצוינת|מעולה',

  // How old
  'baby|infant, toddler, child|children|kid, teenager|teen|teens|adolescent, young adult|young, twenties, thirties, adult|forties|middle-aged, fifties, sixties, seventies, eighties|old|elderly|senior|pensioner',
  'baby|säugling, kleinkind, kind, teenager|jugendlicher|jugendliche|jugendlich, junger erwachsener|junge erwachsene|jung, zwanziger|zwanzigern, dreißiger|dreißigern, erwachsener|erwachsene|erwachsen|vierziger|vierzigern, fünfziger|fünfzigern, sechziger|sechzigern, senior|seniorin|senioren|alt',
  'bébé, enfant, ado|adolescent|adolescente, jeune|jeune adulte, vingtaine, trentaine, adulte|quarantaine, cinquantaine, soixantaine, senior|retraité|retraitée|personne âgée|âgé',
  'bebé|bebê, niño|niña|criança, adolescente, joven|jovem, adulto|adulta, mayor|anciano|anciana|idoso|idosa',
  'neonato, bambino|bambina, adolescente|ragazzo|ragazza, giovane, adulto|adulta, anziano|anziana',
  'baby, peuter, kind, tiener|jongere, jongvolwassene|jong, volwassene|volwassen, senior|oudere|bejaarde|oud',
  'baby|bebis, barn, tonåring|teenager|tenåring|ungdom, ung|ung vuxen|ung voksen, vuxen|voksen, senior|pensionär|pensionist|äldre|ældre|eldre',
  'niemowlę, dziecko, nastolatek|nastolatka, młody dorosły|młody, dorosły|dorosła, senior|seniorka|emeryt|emerytka',
  'младенец, ребенок, подросток, молодой|молодая, взрослый|взрослая, пожилой|пожилая|пенсионер|пенсионерка',
  '幼児, 子ども|子供, 若者|青年, 大人|中年, 高齢者|シニア',
  '婴儿, 儿童|小孩, 少年|青少年, 青年, 中年, 老年|老人',

  // How much
  'not at all|none|nothing|none of them|none at all, not much|not really|hardly|hardly any|barely|very little, a little|slightly|little|a bit|a few of them|a few, somewhat|partly|partially|some|some of them|to some extent|moderately|half of them, quite|fairly|rather|quite a bit|quite a lot, mostly|largely|most|most of them, very|a lot|much|very much|to a large extent, extremely|completely|fully|all|all of them|entirely|totally|exactly|perfectly|a great deal',
  'gar nicht|überhaupt nicht|gar nichts|keine, kaum|sehr wenig|eher nicht, wenig, ein wenig|ein bisschen|etwas, teilweise|teils teils|teils-teils|mittel|mittelmäßig|zum teil, eher|eher schon|ziemlich|überwiegend|größtenteils, sehr|stark|viel|gut, sehr gut|voll und ganz|völlig|vollständig|vollkommen|genau|perfekt|extrem|sehr viel',
  'pas du tout|rien, très peu|à peine, un peu|peu|plutôt pas, moyennement|en partie|partiellement|plus ou moins, assez|plutôt, beaucoup|très|en grande partie, énormément|tout à fait|totalement|complètement|parfaitement|exactement|extrêmement',
  'nada|para nada, muy poco|casi nada, poco|un poco, algo|más o menos|regular|en parte|parcialmente, bastante, mucho|muy, muchísimo|totalmente|completamente|perfectamente|exactamente|demasiado',
  "niente|per niente|per nulla|affatto, pochissimo, poco|un po', in parte|parzialmente|così così, abbastanza, molto|tanto, moltissimo|del tutto|completamente|totalmente|perfettamente|esattamente",
  'nada, muito pouco|quase nada, pouco|um pouco, mais ou menos|em parte|parcialmente|razoavelmente, bastante|bem, muito|muito bem, muitíssimo|totalmente|completamente|perfeitamente|demais',
  'helemaal niet|niets, nauwelijks|heel weinig, weinig|een beetje|enigszins, gedeeltelijk|deels|redelijk|matig, grotendeels|veel|erg, heel veel|helemaal|volledig|precies',
  'inte alls|slet ikke|ikke i det hele tatt, till liten del|i liten grad|i mindre grad|lite|lidt|litt|dåligt|dårligt|dårlig|inte särskilt bra, i nogen grad|i noen grad|delvis|delvist|i viss grad|till viss del, till stor del|i høj grad|i stor grad|ganska bra|ret godt|ganske godt|ganska mycket|mycket|meget, i meget høj grad|i svært stor grad|i mycket hög grad|helt|precis|præcis|fuldstændig|väldigt mycket',
  'en lainkaan|ei lainkaan|ei yhtään, vähän|huonosti, jonkin verran|osittain, melko paljon|melko hyvin|paljon|hyvin, erittäin paljon|erittäin hyvin|täysin',
  'wcale|w ogóle|zupełnie nie|w ogóle nie|wcale nie|zdecydowanie nie, raczej nie, trochę|mało, średnio|częściowo|umiarkowanie, dość|dużo|raczej, bardzo|bardzo dużo, całkowicie|w pełni|dokładnie|zdecydowanie',
  'vůbec|vůbec ne|vôbec, spíše ne|spíš ne|skôr nie, trochu|málo, částečně|středně|čiastočně|čiastočne, docela|dosť|hodně|veľa|spíše|spíš|skôr, velmi|velmi hodně|veľmi, úplně|zcela|přesně|úplne|presne',
  'egyáltalán nem, inkább nem|kevéssé|kicsit, közepesen|részben, eléggé|inkább, nagyon, teljesen|pontosan',
  'deloc, puțin, parțial|oarecum, destul de mult|destul de bine, mult|foarte mult|foarte bine, complet|total|perfect|exact',
  'hiç, çok az|az|pek, biraz|kısmen|orta, oldukça, çok, tamamen|tam olarak|son derece',
  'καθόλου, λίγο|ελάχιστα, μέτρια|εν μέρει|κάπως, αρκετά, πολύ, πάρα πολύ|απόλυτα|εντελώς',
  'совсем нет|совсем не|вообще нет|вообще не|совершенно не|абсолютно не|нисколько, скорее не, немного|мало|чуть-чуть, частично|отчасти|средне|умеренно, скорее|довольно|достаточно, сильно|много|очень, очень сильно|полностью|точно',
  'зовсім не|зовсім ні|взагалі не|абсолютно не, скоріше не|радше не, трохи|мало, частково|почасти|середньо|помірно, скоріше|радше|доволі|досить, дуже|сильно, повністю|цілком|точно',
  'изобщо не|никак не|съвсем не, по-скоро не, малко, частично|отчасти|донякъде, по-скоро|доста, много, напълно|точно',
  'لا إطلاقا|لا أبدا|إطلاقا|أبدا, قليلا, جزئيا|إلى حد ما|نوعا ما, كثيرا|إلى حد كبير, تماما|بالضبط',
  'בכלל לא|ממש לא|כלל לא, מעט|קצת, חלקית|במידה מסוימת, היטב|די|במידה רבה, מאוד, בדיוק|לגמרי|לחלוטין',
  'hoàn toàn không, ít|không lắm, một phần|phần nào, khá, rất, hoàn toàn',
  'sama sekali tidak|sangat tidak, kurang|sedikit, sebagian|agak, cukup, sangat, sepenuhnya|sangat tepat',
  '完全没有|完全不|一点也不|根本不, 很少|不太, 有一点|有点|一般|部分, 比较, 很|非常|很多, 完全|极其',

  // Against what was expected, and how bad something is
  'much worse than expected|far worse than expected|much slower than expected, worse than expected|slower than expected|a little worse than expected|slightly worse than expected|below expectations, as expected|about as expected|met expectations|meets expectations, better than expected|a little better than expected|slightly better than expected|faster than expected|exceeded expectations|exceeds expectations, much better than expected|far better than expected|outstanding',
  'viel schlechter als erwartet, schlechter als erwartet|etwas schlechter als erwartet, wie erwartet, besser als erwartet|etwas besser als erwartet, viel besser als erwartet',
  'bien pire que prévu|beaucoup moins bien que prévu, pire que prévu|moins bien que prévu|un peu moins bien que prévu, comme prévu, mieux que prévu|un peu mieux que prévu, bien mieux que prévu|beaucoup mieux que prévu',
  'mucho peor de lo esperado, peor de lo esperado|algo peor de lo esperado, como esperaba|lo esperado, mejor de lo esperado|algo mejor de lo esperado, mucho mejor de lo esperado',
  'peggio del previsto, come previsto, meglio del previsto',
  'pior do que o esperado|pior que o esperado, como esperado|como esperava, melhor do que o esperado|melhor que o esperado',
  'veel slechter dan verwacht, slechter dan verwacht, zoals verwacht, beter dan verwacht, veel beter dan verwacht',
  'hated it, disliked it|did not like it, neutral|it was ok|ok, liked it, loved it',
  'never heard of it, heard of it|heard of it but never used it|heard of it but never tried it, tried it|have tried it|used it once|used it before, use it sometimes, use it regularly|use it often, use it every day',
  'very cold, cold, cool, comfortable|just right|neutral, warm, hot, very hot',
  'sehr leise, leise, normal|angemessen, laut, sehr laut',
  'much harder|much more difficult, harder|more difficult|a little harder, no difference|the same|about the same, easier|a little easier, much easier',
  'とても難しい|非常に難しい, 難しい|やや難しい, 普通|どちらともいえない, 簡単|やや簡単|易しい, とても簡単|非常に簡単',
  '非常困难|很困难, 困难|比较困难, 一般, 容易|比较容易|简单, 非常容易|很容易|非常简单',
  'trifft nie zu, trifft selten zu, trifft manchmal zu, trifft oft zu|trifft häufig zu, trifft immer zu',

  // Against and for
  'strongly against|totally against, against|rather against|somewhat against, neutral|neither|undecided|no opinion, in favour|in favor|for|rather for|somewhat in favour|somewhat in favor, strongly in favour|strongly in favor|totally in favour',
  'sehr dagegen|stark dagegen, dagegen, eher dagegen, neutral|weder noch|unentschieden|egal, eher dafür, dafür, sehr dafür|stark dafür',
  'tout à fait contre, contre, plutôt contre, neutre|sans avis|indifférent, plutôt pour, pour, tout à fait pour',
  'totalmente en contra, en contra, neutral|indiferente, a favor, totalmente a favor',
  'contrario, neutrale|indifferente, favorevole',
  'tegen, neutraal|geen mening, voor',

  // Between no and yes
  'no|not at all, rather no, partly|partially|somewhat|in part|to some extent|yes partly|yes to some extent|yes somewhat, mostly|rather yes, yes|yes completely|yes definitely|yes fully|fully',
  'nein|nein gar nicht|nein überhaupt nicht, eher nein|eher nicht, teilweise|teils teils|ja teilweise|zum teil, eher ja|eher schon|überwiegend, ja|ja sehr|ja voll und ganz|ja völlig|voll und ganz',
  'non|non pas du tout, plutôt non, en partie|oui en partie|partiellement, plutôt oui, oui|oui tout à fait|oui complètement',
  'no, en parte|sí en parte|parcialmente|a veces, sí|sí siempre|sí totalmente|sí completamente',
  'no, in parte|sì in parte|parzialmente|a volte, sì|sì sempre|sì completamente',
  'não, em parte|sim em parte|parcialmente|às vezes, sim|sim sempre|sim totalmente',
  'nee, een beetje|gedeeltelijk|deels|soms, ja|ja helemaal',
  'nej|nei, delvis|delvist|ibland|nogle gange, ja|ja helt',
  'nie, częściowo|trochę|czasami, tak',
  'ne|nie, částečně|čiastočne|někdy, ano|áno',
  'hayır, kısmen|bazen, evet',
  'нет, частично|отчасти|иногда, да',
  'いいえ, 一部|部分的に|ときどき, はい',
  '知らない, 聞いたことがある|名前だけ知っている, 知っている|少し知っている, よく知っている',
]

/** `Master's degree or higher` */
const OR_MORE =
  / (?:(?:or|ou|oder|o|of|eller|lub|nebo|vagy|sau|veya|ή|или|або|atau) (?:higher|older|älter|ouder|äldre|ældre|eldre|above|more|plus|mehr|höher|más|superior|mais|più|superiore|meer|hoger|mer|mere|flere|högre|højere|høyere|więcej|wyższe|více|vyšší|több|magasabb|mai mult|üzeri|πάνω|выше|вище|повече|lebih))$/u

/**
 * The parsed form of `LADDERS`, in the same sequence, as the search in `byLadder` takes the first
 * that fits. It stays undefined until a call has enough answers to need it, so that importing the
 * module doesn't parse the long list. After that it is kept as long as the module lives, which is
 * fine because `LADDERS` is constant and the maps are typed as read-only. Code that reads it
 * elsewhere would have to fill it first, as `byLadder` does.
 */
let ladders: readonly ReadonlyMap<string, number>[] | undefined

/**
 * Gives each name of a step the index of that step, so that names joined by `|` share a place. In
 * the sizes, `s` and `small` both get 3, `m` and `medium` 4, and `4xl` gets 9. The names go
 * through `pointOf` because the answers did, and a lookup only hits when both have the same form.
 * Places mean something within one ladder only, so a step may be added in the middle without
 * touching anything else. A name must not stand on two steps of one ladder: a Map keeps the last
 * value for a key, and the earlier place would be lost without an error.
 */
const stepsOf = (ladder: string): ReadonlyMap<string, number> =>
  new Map(
    listed(ladder).flatMap((step, place) =>
      step.split('|').map((name) => [pointOf(name), place] as const),
    ),
  )

/** Fewer are the marks of a card, as "M" and "S", or what somebody studies. */
const FEWEST_STEPS = 3

/** The answers from low to high where all are steps of one ladder; null for others. They are as `pointOf` gives them. */
export function byLadder(answers: readonly string[]): readonly string[] | null {
  // This has to come before the search, and not only for short cards. For an empty list, `every`
  // below is true of any ladder and the count of places is 0 on both sides, so without this line
  // the result would be an empty array instead of null. With two answers, "m" and "s" would be
  // found at 4 and 3 in the sizes and be sorted as if they were sizes. It also spares such calls
  // the parsing of the ladders.
  if (answers.length < FEWEST_STEPS) return null
  // `??=` parses on the first call that gets this far and does nothing on later ones. It must
  // stand before `find`, which needs the maps to be there.
  ladders ??= LADDERS.map(stepsOf)
  // Looks for the answer as it stands, then once more without an ending such as "or higher". So
  // "bachelor or higher" isn't a name itself, but is cut to "bachelor" and gets place 8 of the
  // English schooling ladder. The full wording goes first so that a listed name with such an
  // ending, as "phd or higher", keeps the place the ladder gives it. Endings that `OR_MORE`
  // doesn't know have to be listed as names, as "bac +5 et plus" is. The result is undefined when
  // both lookups miss; `??` rather than `||` matters here, since 0 is the real place of a lowest
  // step.
  const placeIn = (steps: ReadonlyMap<string, number>, answer: string) =>
    steps.get(answer) ?? steps.get(answer.replace(OR_MORE, ''))
  // One answer that a ladder doesn't know rules that ladder out, so answers in two languages fit
  // only where a single ladder has all their words. The test is against undefined, because a plain
  // truth test would reject the lowest step, whose place is 0. Where several ladders fit, the
  // first in `LADDERS` wins: "baby", "kind" and "senior" are in both the German and the Dutch
  // ages, and the German places 0, 2 and 10 are used. Moving a ladder up or down the list can
  // therefore change which places count for words that languages share.
  const ladder = ladders.find((steps) =>
    answers.every((answer) => placeIn(steps, answer) !== undefined),
  )
  // The 0 is there for the types alone. `find` may give undefined, and a Map lookup may too, but
  // the lines below call this only once a ladder is found, and `every` has by then shown that each
  // answer has a place in it. It never puts an unknown answer on the lowest step.
  const placeOf = (answer: string) => (ladder && placeIn(ladder, answer)) ?? 0
  // Two answers on one step have no order between them, so the places must all differ. "high
  // school", "bachelor" and "bachelor or higher" get 3, 8 and 8: two places for three answers,
  // hence null. The same answer given twice fails in the same way. No later ladder is tried after
  // such a tie. Gaps don't matter: "4xl", "small" and "large" have places 9, 3 and 5 and come back
  // as "small", "large", "4xl". The spread makes a copy, as `sort` works in place and would
  // otherwise reorder the caller's array. What comes back are the answers as they were passed in,
  // with endings like "or higher" still on them.
  return ladder && new Set(answers.map(placeOf)).size === answers.length
    ? [...answers].sort((a, b) => placeOf(a) - placeOf(b))
    : null
}
