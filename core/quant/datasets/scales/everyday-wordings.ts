import type { Wording } from './wordings'

/** What people write into forms of their own, language by language; no platform offers it ready-made. */
export const EVERYDAY: Wording = {
  twoSided: [
    {
      ends: 'much less/much more, fewer/more, less/more',
      steps: ['~'],
      middle: 'about the same|the same|same|no change',
    },
    {
      ends: 'disagree/agree',
      steps: [
        'completely ~|totally ~|strongly ~, mostly ~|largely ~, slightly ~|somewhat ~|partly ~',
        'completely ~|totally ~|strongly ~, mostly ~|largely ~|partly ~',
      ],
      middle: 'neither + nor -|neutral|undecided',
    },
  ],
  oneSided: [],
  fixed: [
    'much less|a lot less, less|a little less, (about the same|the same|same), more|a little more, much more|a lot more',
    'never|never or rarely|rarely or never|never or almost never, sometimes|occasionally, often|frequently, always|almost always|constantly|always or almost always',
    'never, rarely|seldom, sometimes|occasionally, often|frequently, constantly|all the time',
    'far below expectations|well below expectations, below expectations|below my expectations|did not meet expectations|did not meet my expectations, (met expectations|met my expectations|meets expectations|as expected), above expectations|above my expectations|exceeded expectations|exceeded my expectations|exceeds expectations, far above expectations|well above expectations|far exceeded expectations',
    'below expectations|below my expectations|did not meet expectations|did not meet my expectations, met expectations|met my expectations|meets expectations|as expected, above expectations|exceeded expectations|exceeded my expectations|exceeds expectations',
    'none|no experience, beginner|novice|basic, intermediate, advanced|experienced, expert|professional',
    'terrible|awful|very bad, bad|poor, ok|okay|average|fine|so-so|neutral, good, great|awesome|very good|excellent|amazing',
    'unsatisfactory|unacceptable, needs improvement|poor, satisfactory|acceptable, good, outstanding|excellent',
    'decreased a lot|decreased significantly|much worse, decreased|decreased a little|decreased slightly, (stayed the same|remained the same|no change), increased|increased a little|increased slightly, increased a lot|increased significantly',
    'does not apply at all, does not apply|rather does not apply|mostly does not apply, (partly applies|neutral), applies|rather applies|mostly applies, fully applies|applies completely',
    'not important|not needed|unnecessary, nice to have, important|should have, must have|essential|critical',
    '🙁|☹|😞|😟|😕, 😐|😑|😶, 🙂|☺|😊, 😀|😃|😄|😁|😍|🤩',
    '🙁|☹|😞|😟|😕, 😐|😑|😶, 🙂|☺|😊|😀|😃|😄|😁',
    '😡|😠|😭|😢|🤬, 🙁|☹|😞|😟|😕, 😐|😑|😶, 🙂|☺|😊, 😀|😃|😄|😁|😍|🤩',

    'lehne stark ab|lehne voll ab|lehne völlig ab, lehne ab|lehne eher ab, (weder noch|neutral|unentschieden|teils teils), stimme zu|stimme eher zu, stimme stark zu|stimme voll zu|stimme völlig zu',
    'nicht erfüllt|enttäuscht, teilweise erfüllt|nicht ganz erfüllt|eher nicht erfüllt, erfüllt|voll erfüllt, übertroffen',
    'keine, anfänger|anfängerin|anfänger:in|grundkenntnisse, fortgeschritten|fortgeschrittene|fortgeschrittener, profi|experte|expertin|expert:in|sehr gute kenntnisse',
    'stark verschlechtert|hat sich stark verschlechtert, verschlechtert|hat sich verschlechtert|etwas verschlechtert, (gleich geblieben|ist gleich geblieben|unverändert), verbessert|hat sich verbessert|etwas verbessert, stark verbessert|hat sich stark verbessert',
    'viel weniger, weniger|etwas weniger, (gleich viel|gleich|unverändert), mehr|etwas mehr, viel mehr',

    'non pas du tout|pas du tout, non plutôt pas|plutôt pas|plutôt non, oui plutôt|plutôt|plutôt oui, oui tout à fait|tout à fait',
    'insuffisant, passable, assez bien, bien, très bien, excellent',
    'beaucoup moins bien, moins bien|pire, (pareil|identique|comme avant), mieux, beaucoup mieux',
    'trop court|trop peu, juste bien|bien|parfait|comme il faut, trop long|trop',
    'débutant, intermédiaire, avancé|confirmé, expert',

    'nada, poco, algo|regular, bastante, mucho',
    'muy mala|pésima, mala, regular, buena, muy buena|excelente',
    'principiante, intermedio, avanzado, experto',
    'total dezacord|dezacord total, dezacord|parțial dezacord|mai degrabă dezacord, (neutru|nici acord nici dezacord|nici de acord nici în dezacord), de acord|parțial de acord|mai degrabă de acord, total de acord|acord total|complet de acord',

    'decisamente no, più no che sì|piuttosto no, (non so), più sì che no|piuttosto sì, decisamente sì',
    'gravemente insufficiente|pessimo, insufficiente|non sufficiente, sufficiente, buono|discreto, distinto, ottimo|eccellente',
    'principiante, intermedio, avanzato, esperto',

    'nada, pouco, mais ou menos|razoavelmente, muito|bastante, muitíssimo|demais',
    'iniciante, intermediário|intermédio, avançado, especialista',

    'helemaal oneens|zeer oneens, oneens|beetje oneens, (niet eens niet oneens|niet oneens niet eens|neutraal), eens|beetje eens, helemaal eens|zeer eens',
    'slecht, onvoldoende, matig, voldoende, goed|ruim voldoende, uitstekend|zeer goed',
    'beginner, gemiddeld|gevorderd, expert',

    'tar helt avstånd, tar delvis avstånd, (neutral|varken eller), instämmer delvis|håller delvis med, instämmer helt|håller helt med',
    'dåligt|dålig, ganska bra|okej|helt okej, bra, mycket bra|jättebra',

    'rozhodně ne|určitě ne|určite nie, spíše ne|skôr nie, (nevím|možná|ani ano ani ne), spíše ano|skôr áno, rozhodně ano|určitě ano|určite áno',
    'egyáltalán nem ért egyet, inkább nem ért egyet|nem ért egyet, (semleges), inkább egyetért|egyetért, teljesen egyetért',
    'dezacord total, dezacord|dezacord parțial, (neutru|nici acord nici dezacord), de acord|acord parțial, acord total|total de acord',

    'точно нет|определённо нет|определенно нет|однозначно нет, скорее нет, (затрудняюсь ответить|не знаю|может быть), скорее да, точно да|определённо да|определенно да|однозначно да',

    'гораздо хуже|намного хуже, хуже|немного хуже, (так же|без изменений|одинаково), лучше|немного лучше, гораздо лучше|намного лучше',
    'très mal, mal|assez mal, (moyennement|ni bien ni mal), bien|assez bien, très bien',
    '完全不同意|非常不同意, 不太同意|不同意, (一般|不确定), 比较同意|同意, 完全同意|非常同意',
    '전혀 동의하지 않는다, 동의하지 않는다|별로 동의하지 않는다, (보통이다|보통), 동의한다, 매우 동의한다',
    'そう思わない, あまりそう思わない, (どちらともいえない|どちらとも言えない), ややそう思う|まあそう思う, そう思う',
    '全く当てはまらない|まったく当てはまらない|当てはまらない|全くあてはまらない|あてはまらない, あまり当てはまらない|あまりあてはまらない, (どちらともいえない|どちらとも言えない), やや当てはまる|ややあてはまる|まあ当てはまる, 当てはまる|あてはまる|とても当てはまる|非常に当てはまる|とてもあてはまる|よくあてはまる',
    '不満, やや不満, (普通|ふつう|どちらともいえない|どちらでもない), やや満足|まあ満足, 満足',
    '全くない|まったくない|ない, あまりない|ほとんどない, 時々ある|ときどきある|たまにある, よくある, いつも|いつもある',
    '非常不符合|完全不符合, 不符合|比较不符合, (一般|不确定), 符合|比较符合, 非常符合|完全符合',
    '전혀 아니다|전혀 아님, 아니다|별로 아니다, (보통이다|보통), 그렇다, 매우 그렇다',
  ],
  leaning: [
    'no, rather no, (maybe|partly|undecided), rather yes, yes',
    'nein, eher nein, (teils teils|teils/teils|vielleicht|unentschieden), eher ja, ja',
    'non, plutôt non, (peut-être|sans avis), plutôt oui, oui',
    'no, más bien no, (tal vez|quizás), más bien sí, sí',
    'no, più no che sì, più sì che no, sì',
    'não, talvez não, (talvez), talvez sim, sim',
    'nee, eerder niet|eerder nee, (misschien), eerder wel|eerder ja, ja',
    'nej, kanske inte|nog inte, (kanske), nog|troligen, ja',
    'ne, spíše ne, (nevím|možná), spíše ano, ano',
    'nie, raczej nie, (może|nie wiem), raczej tak, tak',
    'hayır, pek değil|kısmen hayır, (belki), kısmen evet|kısmen, evet',
    'нет, скорее нет, (затрудняюсь ответить|не знаю|может быть), скорее да, да',
    'ні, скоріше ні|радше ні, (важко сказати|не знаю), скоріше так|радше так, так',
  ],
}
