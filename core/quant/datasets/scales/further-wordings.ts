import type { Wording } from './wordings'

/** The scales that nearly every survey has, in languages without ready-made ones of their own. */
export const FURTHER: Wording = {
  twoSided: [],
  oneSided: [],
  fixed: [
    // Swedish, Danish, Norwegian, Finnish
    'instämmer inte alls|håller inte alls med|stämmer inte alls, instämmer inte|håller inte med|stämmer dåligt, (varken eller|varken instämmer eller tar avstånd|neutral), instämmer|instämmer delvis|håller med|stämmer ganska bra, instämmer helt|håller helt med|stämmer helt|stämmer mycket bra',
    'mycket missnöjd, missnöjd|ganska missnöjd, (varken nöjd eller missnöjd|varken eller|neutral), nöjd|ganska nöjd, mycket nöjd',
    'mycket osannolikt, osannolikt|ganska osannolikt, (varken eller|neutral), sannolikt|ganska sannolikt, mycket sannolikt',
    'aldrig, sällan, ibland, ofta, alltid',
    'helt uenig|meget uenig|svært uenig, uenig|delvist uenig|delvis uenig|litt uenig, (hverken enig eller uenig|verken enig eller uenig|hverken eller|verken eller|neutral|nøytral), enig|delvist enig|delvis enig|litt enig, helt enig|meget enig|svært enig',
    'meget utilfreds, utilfreds, (hverken tilfreds eller utilfreds|hverken eller|neutral), tilfreds, meget tilfreds',
    'svært misfornøyd|veldig misfornøyd, misfornøyd, (verken fornøyd eller misfornøyd|verken eller|nøytral), fornøyd, svært fornøyd|veldig fornøyd',
    'aldrig, sjældent, nogle gange|af og til, ofte, altid',
    'aldri, sjelden, noen ganger|av og til, ofte, alltid',
    'täysin eri mieltä, jokseenkin eri mieltä|eri mieltä, (ei samaa eikä eri mieltä|en samaa enkä eri mieltä|neutraali), jokseenkin samaa mieltä|samaa mieltä, täysin samaa mieltä',
    'erittäin tyytymätön, tyytymätön|melko tyytymätön, (en tyytyväinen enkä tyytymätön|neutraali), tyytyväinen|melko tyytyväinen, erittäin tyytyväinen',
    'en koskaan|ei koskaan, harvoin, joskus|silloin tällöin, usein, aina',

    // Polish, Czech, Slovak, Hungarian, Romanian
    'zdecydowanie się nie zgadzam|zdecydowanie nie zgadzam się, nie zgadzam się|raczej się nie zgadzam|raczej nie zgadzam się, (ani się zgadzam ani się nie zgadzam|ani tak ani nie|trudno powiedzieć|neutralnie), zgadzam się|raczej się zgadzam|raczej zgadzam się, zdecydowanie się zgadzam|zdecydowanie zgadzam się',
    'zdecydowanie nie, raczej nie, (ani tak ani nie|trudno powiedzieć), raczej tak, zdecydowanie tak',
    'bardzo niezadowolony|bardzo niezadowolona, niezadowolony|niezadowolona|raczej niezadowolony, (ani zadowolony ani niezadowolony|neutralny|neutralnie), zadowolony|zadowolona|raczej zadowolony, bardzo zadowolony|bardzo zadowolona',
    'nigdy, rzadko, czasami|czasem, często, zawsze',
    'rozhodně nesouhlasím|zcela nesouhlasím, spíše nesouhlasím|nesouhlasím, (ani souhlasím ani nesouhlasím|neutrální), spíše souhlasím|souhlasím, rozhodně souhlasím|zcela souhlasím',
    'rozhodně ne, spíše ne, spíše ano, rozhodně ano',
    'velmi nespokojen|velmi nespokojený|velmi nespokojená, nespokojen|nespokojený|nespokojená|spíše nespokojen, (ani spokojen ani nespokojen|neutrální), spokojen|spokojený|spokojená|spíše spokojen, velmi spokojen|velmi spokojený|velmi spokojená',
    'nikdy, zřídka|málokdy, někdy|občas, často, vždy',
    'vôbec nesúhlasím|rozhodne nesúhlasím, nesúhlasím|skôr nesúhlasím, (ani súhlasím ani nesúhlasím|neutrálne), súhlasím|skôr súhlasím, úplne súhlasím|rozhodne súhlasím',
    'egyáltalán nem értek egyet, nem értek egyet|inkább nem értek egyet, (egyet is értek meg nem is|semleges), egyetértek|inkább egyetértek, teljesen egyetértek|teljes mértékben egyetértek',
    'nagyon elégedetlen, elégedetlen, (semleges), elégedett, nagyon elégedett',
    'soha, ritkán, néha|időnként, gyakran, mindig',
    'dezacord total, dezacord, (nici acord nici dezacord|neutru), acord, acord total',
    'foarte nemulțumit, nemulțumit, (neutru), mulțumit, foarte mulțumit',
    'niciodată, rar|rareori, uneori|câteodată, des|adesea|deseori, întotdeauna|mereu',

    // Turkish, Greek, Russian, Ukrainian
    'kesinlikle katılmıyorum|hiç katılmıyorum, katılmıyorum, (kararsızım|ne katılıyorum ne katılmıyorum), katılıyorum, kesinlikle katılıyorum|tamamen katılıyorum',
    'hiç memnun değilim, memnun değilim, (kararsızım), memnunum, çok memnunum',
    'hiçbir zaman|asla, nadiren, bazen|ara sıra, sık sık|çoğu zaman|genellikle, her zaman',
    'διαφωνώ απόλυτα, διαφωνώ|μάλλον διαφωνώ, (ούτε συμφωνώ ούτε διαφωνώ|ουδέτερος|ουδέτερο), συμφωνώ|μάλλον συμφωνώ, συμφωνώ απόλυτα',
    'πολύ δυσαρεστημένος|πολύ δυσαρεστημένη, δυσαρεστημένος|δυσαρεστημένη, (ουδέτερος|ουδέτερη|ουδέτερο), ικανοποιημένος|ικανοποιημένη, πολύ ικανοποιημένος|πολύ ικανοποιημένη',
    'ποτέ, σπάνια, μερικές φορές|κάποιες φορές, συχνά, πάντα',
    'полностью не согласен|совершенно не согласен|абсолютно не согласен|категорически не согласен, не согласен|скорее не согласен, (затрудняюсь ответить|нейтрально), согласен|скорее согласен, полностью согласен|совершенно согласен|абсолютно согласен',
    'совсем не удовлетворён|полностью не удовлетворён|очень не удовлетворён, не удовлетворён|скорее не удовлетворён, (нейтрально), удовлетворён|скорее удовлетворён, полностью удовлетворён|очень удовлетворён',
    'никогда, редко, иногда, часто, всегда',
    'повністю не погоджуюся|зовсім не погоджуюся, не погоджуюся|скоріше не погоджуюся, (важко сказати|нейтрально), погоджуюся|скоріше погоджуюся, повністю погоджуюся',
    'ніколи, рідко, іноді|інколи, часто, завжди',

    // Japanese, Chinese, Korean, Arabic
    'まったくそう思わない|全くそう思わない, そう思わない|あまりそう思わない, (どちらともいえない|どちらとも言えない|どちらでもない), そう思う|ややそう思う|まあそう思う, とてもそう思う|非常にそう思う|強くそう思う',
    '非常に不満|とても不満|大変不満, 不満|やや不満, (どちらでもない|どちらともいえない|どちらとも言えない|普通), 満足|やや満足, 非常に満足|とても満足|大変満足',
    'まったくない|全くない, めったにない|ほとんどない|あまりない, ときどき|時々|たまに, よく|よくある|しばしば, いつも',
    '非常不同意|完全不同意, 不同意|比较不同意, (一般|中立|不确定), 同意|比较同意, 非常同意|完全同意',
    '非常不满意|很不满意, 不满意|比较不满意, (一般|中立), 满意|比较满意, 非常满意|很满意',
    '从不|从来不|从未, 很少, 有时|有时候, 经常|常常, 总是',
    '전혀 그렇지 않다|전혀 동의하지 않음, 그렇지 않다|동의하지 않음, (보통이다|보통), 그렇다|동의함, 매우 그렇다|매우 동의함',
    '매우 불만족, 불만족, (보통이다|보통), 만족, 매우 만족',
    'لا أوافق بشدة, لا أوافق, (محايد), أوافق, أوافق بشدة',
    'أبدا, نادرا, أحيانا, غالبا, دائما',
  ],
}
