/*
 * Holds the answer scales of several languages as text and stacks them in four tiers, to be tried
 * in turn. The first tier has a table for each of seven languages and `FURTHER` from a
 * neighbouring module; `SELDOM`, `WITH_ALL_STEPS` and `EVERYDAY` follow. In the strings a comma
 * parts the points of a scale and a bar parts the spellings of one point, so neither sign can
 * belong to a wording. The tables are built once on loading, and the German agreement scales are
 * put together by code. A scale moved to an earlier tier can hide those in the tiers behind it.
 */
import { EVERYDAY } from './everyday-wordings'
import { FURTHER, FURTHER_DEGREES } from './further-wordings'
import type { Wording } from './wording'

/**
 * Steps run from an end to the middle and are mirrored for the other end: `very ~, somewhat ~` on
 * `dissatisfied/satisfied` gives very dissatisfied, somewhat dissatisfied, neither satisfied nor
 * dissatisfied, somewhat satisfied, very satisfied. So n steps make 2n + 1 points, or 2n without
 * the middle. That is how four answers from strongly disagree to strongly agree come to the
 * lengths 5, 4, 6 and 7 in the test: `strongly ~, ~` holds them with two steps a side, `strongly
 * ~, ~, somewhat ~` with three. A new pair takes over every step and middle of its group, so it
 * belongs where they suit it.
 */
const ENGLISH: Wording = {
  twoSided: [
    {
      ends: 'dissatisfied/satisfied, unlikely/likely, difficult/easy, hard/easy, unclear/clear, uncomfortable/comfortable, unhappy/happy, negative/positive, bad/good, inappropriate/appropriate, unfavorable/favorable, unfavourable/favourable, ineffective/effective, inconvenient/convenient, unfair/fair, unfriendly/friendly, useless/useful, low/high, slow/fast, weak/strong',
      steps: [
        '~',
        'very ~, ~',
        'very ~, somewhat ~|fairly ~',
        'extremely ~, somewhat ~',
        'extremely ~, ~',
        'extremely ~, moderately ~, slightly ~',
        'very ~, ~, somewhat ~|slightly ~',
        'very ~, moderately ~, slightly ~',
      ],
      middle: 'neither + nor -|neither - nor +|neutral|neither|medium|moderate|average|ok|okay',
    },
    {
      ends: 'disagree/agree, oppose/support, oppose/favor, oppose/favour, disapprove/approve',
      steps: [
        '~',
        'strongly ~|totally ~|completely ~|~ strongly, ~',
        'strongly ~|totally ~|completely ~, somewhat ~|slightly ~',
        'strongly ~, ~, somewhat ~|slightly ~|mildly ~',
        'strongly ~, moderately ~, slightly ~',
      ],
      middle: 'neither + nor -|neither - nor +|neutral|neither|undecided|unsure',
    },
    {
      ends: 'worse/better, too little/too much, too low/too high, too short/too long, too slow/too fast, too few/too many, too easy/too difficult, below average/above average',
      steps: [
        '~',
        'much ~|far ~|well ~, ~',
        'much ~|far ~, somewhat ~|slightly ~|a little ~',
        'much ~|far ~, moderately ~, slightly ~',
      ],
      middle:
        'about the same|the same|same|about right|just right|about the right amount|neither + nor -|neither too much nor too little|average',
    },
    {
      ends: 'dislike/like',
      steps: ['~ a great deal, ~ somewhat', '~ a great deal, ~ a moderate amount, ~ a little'],
      middle: 'neither + nor -|neutral',
    },
    {
      ends: 'not/yes, no/yes, false/true, will not/will, would not/would',
      steps: ['definitely ~, probably ~'],
      middle: 'might or might not|maybe|not sure|unsure|neither + nor -',
    },
  ],
  oneSided: [
    'not at all ~|not ~ at all, slightly ~|a little ~, moderately ~, very ~, extremely ~',
    'not at all ~|not ~ at all, not so ~|not very ~|not too ~, somewhat ~, very ~, extremely ~',
    'not at all ~|not ~ at all, slightly ~, somewhat ~, moderately ~, extremely ~',
    'not at all ~|not ~ at all, slightly ~, somewhat ~, very ~, extremely ~',
    'not at all ~|not ~ at all, not very ~|not too ~, somewhat ~|fairly ~, very ~',
    'not at all ~|not ~ at all, somewhat ~, very ~',
    'not ~, slightly ~|somewhat ~, moderately ~, ~, very ~',
    'does not describe ~, describes ~ slightly well, describes ~ moderately well, describes ~ very well, describes ~ extremely well',
  ],
  fixed: [
    'none at all|none|nothing|not at all, a little, a moderate amount, a lot, a great deal',
    'not at all|very slightly or not at all, a little|a little bit, moderately|somewhat, quite a bit, extremely|very much',
    'never, sometimes, about half the time, most of the time, always',
    'never, rarely|seldom|almost never, sometimes|occasionally, often|usually|frequently|almost always, always',
    'never, rarely|seldom, sometimes|occasionally, often|frequently, very often|very frequently',
    'never, almost never, sometimes, fairly often, very often',
    'none of the time, a little of the time, some of the time, most of the time, all of the time',
    'never, less than once a month, once a month, 2-3 times a month, once a week, 2-3 times a week, daily',
    'never, once a week, 2-3 times a week, 4-6 times a week, daily',
    'never, yearly, monthly, weekly, daily',
    'never, less than monthly|less often, monthly, weekly, daily',
    'not at all, several days, more than half the days, nearly every day',
    'terrible, poor, average, good, excellent',
    'poor, fair, good, very good, excellent',
    'poor, fair, good, excellent',
    'poor, average, good, excellent',
    'very poor, poor, fair|average|acceptable|neutral|ok|okay, good, very good|excellent',
    'very low quality, low quality, neither high nor low quality, high quality, very high quality',
    'far short of expectations, short of expectations, equals expectations, exceeds expectations, far exceeds expectations|greatly exceeds expectations',
  ],
}

/**
 * A slash joins just the two words beside it, so `schwierig` and `schwer` are each listed against
 * both `einfach` and `leicht`, which makes four pairs. In the fixed scales, matching spellings
 * stand at matching places: `eher nicht` and `eher ja` are both second in their points, `auf
 * keinen Fall` and `auf jeden Fall` both first. For `Auf jeden Fall`, `Eher nicht` and
 * `Vielleicht` the test expects `Auf keinen Fall` and `Eher ja` as the points nobody chose, so a
 * spelling moved in one point is best moved in its opposite too.
 */
const GERMAN: Wording = {
  twoSided: [
    {
      ends: 'unzufrieden/zufrieden, unwahrscheinlich/wahrscheinlich, schwierig/einfach, schwer/leicht, schwierig/leicht, schwer/einfach, kompliziert/einfach, unklar/klar, unverständlich/verständlich, schlecht/gut, negativ/positiv, unwichtig/wichtig, unangenehm/angenehm, unangemessen/angemessen, niedrig/hoch, gering/hoch, langsam/schnell',
      steps: [
        '~',
        'sehr ~, ~',
        'sehr ~, eher ~|etwas ~|ziemlich ~',
        'äußerst ~|extrem ~, eher ~|etwas ~|ziemlich ~',
        'äußerst ~|extrem ~, ~',
        'äußerst ~|extrem ~, ziemlich ~|mäßig ~, etwas ~|eher ~|leicht ~|ein wenig ~',
        'sehr ~, ~, eher ~|etwas ~',
      ],
      middle:
        'weder + noch -|weder - noch +|weder noch|weder/noch|teils teils|teils/teils|teils-teils|neutral|unentschieden|mittel|mittelmäßig|durchschnittlich',
    },
    {
      ends: 'schlechter/besser, zu wenig/zu viel, zu kurz/zu lang, zu niedrig/zu hoch, unterdurchschnittlich/überdurchschnittlich',
      steps: ['~', 'viel ~|deutlich ~|weit ~, ~', 'viel ~|deutlich ~, etwas ~'],
      middle:
        'etwa gleich|ungefähr gleich|gleich|genauso|unverändert|genau richtig|durchschnittlich',
    },
  ],
  oneSided: [
    'überhaupt nicht ~|gar nicht ~, etwas ~|ein wenig ~|leicht ~|wenig ~|kaum ~|nicht so ~, mäßig ~|einigermaßen ~|teilweise ~|mittelmäßig ~, sehr ~, äußerst ~|extrem ~',
    'überhaupt nicht ~|gar nicht ~|nicht ~, wenig ~|kaum ~|etwas ~, mittelmäßig ~|teilweise ~|mäßig ~, ziemlich ~|überwiegend ~, sehr ~|völlig ~',
    'überhaupt nicht ~|gar nicht ~, nicht so ~|eher nicht ~, etwas ~|eher ~, sehr ~, äußerst ~|extrem ~',
    'überhaupt nicht ~|gar nicht ~, eher nicht ~|weniger ~|wenig ~|nicht so ~, eher ~|ziemlich ~|etwas ~, sehr ~',
  ],
  fixed: [
    ...['stimme', 'trifft'].flatMap((verb) => {
      // The brackets go round the whole list of spellings and mark it as a middle that a scale may
      // lack, so one string of five points also stands for its form with four. Spellings without
      // `~`, such as `weder noch` or `neutral`, are the same for both verbs; those with it become
      // `stimme teils zu` and `trifft teils zu` in the last step. No comma may slip in here, as
      // this text is set into a longer one where a comma begins the next point.
      const middle =
        '(weder noch|teils teils|teils/teils|teils-teils|neutral|weder/noch|unentschieden|~ teilweise zu|~ teils zu|~ weder zu noch nicht zu|~ weder zu noch lehne ich ab|~ weder zu noch lehne ab)'
      // A plain `~ nicht zu` can't join this list: the second and fifth scales below have it as
      // the point right after this one, and would then hold the same wording at two points. Where
      // it is the lowest itself, in the third and fourth, it is written out in place of this list.
      // A further spelling must therefore be stronger than a bare no, and it needs the `~` for the
      // verb as well as the closing `zu`: `~ gar nicht zu` turns into `stimme gar nicht zu` and
      // `trifft gar nicht zu`.
      const least = '~ überhaupt nicht zu|~ gar nicht zu|~ absolut nicht zu|~ ganz und gar nicht zu'
      // The same rule holds at the top: a bare `~ zu` stands one place lower in the second and
      // fifth scales and is the highest point of the third, so among these spellings it would
      // clash. The fourth scale sets this list against the plain `~ nicht zu`, which shows that
      // the two ends need not be equally strong. Bars make all of these one point: `stimme voll
      // und ganz zu` and `stimme völlig zu` are two ways to say the same, not two degrees of
      // agreement.
      const most =
        '~ voll und ganz zu|~ völlig zu|~ voll zu|~ absolut zu|~ vollständig zu|~ vollkommen zu|~ genau zu'
      // Five patterns for two verbs give ten scales, which `flatMap` and the spread put straight
      // among the other fixed strings. The first four have five points and the last has seven, or
      // four and six without the middle. For `stimme` the third begins `stimme nicht zu, stimme
      // eher nicht zu` and ends `stimme eher zu, stimme zu`. The verb goes in last and by
      // `replaceAll`, since `~` stands in many places, also inside `least`, `middle` and `most`; a
      // plain `replace` would fill the first and leave the others, though a fixed scale is meant
      // to be whole wordings.
      return [
        `${least}, ~ eher nicht zu, ${middle}, ~ eher zu, ${most}`,
        `${least}, ~ nicht zu, ${middle}, ~ zu, ${most}`,
        `~ nicht zu, ~ eher nicht zu, ${middle}, ~ eher zu, ~ zu`,
        `~ nicht zu, ~ eher nicht zu, ${middle}, ~ eher zu, ${most}`,
        `${least}, ~ nicht zu, ~ eher nicht zu, ${middle}, ~ eher zu, ~ zu, ${most}`,
      ].map((scale) => scale.replaceAll('~', verb))
    }),
    'auf keinen Fall|definitiv nicht|bestimmt nicht|ganz sicher nicht, wahrscheinlich nicht|eher nicht|eher nein, (vielleicht|vielleicht vielleicht auch nicht|eventuell|möglicherweise|unentschieden), wahrscheinlich|eher ja|wahrscheinlich ja|wahrscheinlich schon, auf jeden Fall|definitiv|bestimmt|ganz sicher|definitiv ja',
    'unwichtig, eher unwichtig|weniger wichtig, wichtig|eher wichtig, sehr wichtig',
    'gar nichts|überhaupt nichts|gar nicht|überhaupt nicht, ein wenig|wenig|etwas, mäßig viel|mäßig|einiges, viel, sehr viel',
    'nie|niemals, selten|fast nie, manchmal|gelegentlich, oft|häufig|meistens|fast immer, immer',
    'nie|niemals, selten, manchmal|gelegentlich, oft|häufig, sehr oft|sehr häufig',
    'nie|niemals, manchmal, etwa die Hälfte der Zeit|ungefähr die Hälfte der Zeit|in der Hälfte der Fälle, meistens|die meiste Zeit, immer',
    'nie, jährlich, monatlich, wöchentlich, täglich',
    'schlecht, ausreichend|mäßig|mittelmäßig|einigermaßen|befriedigend, gut, sehr gut, ausgezeichnet|hervorragend',
    'sehr schlecht|schrecklich|furchtbar, schlecht, durchschnittlich|mittelmäßig|neutral|mittel, gut, ausgezeichnet|hervorragend',
    'ungenügend, mangelhaft, ausreichend, befriedigend, gut, sehr gut',
  ],
}

/**
 * One wording can be a mere spelling in one scale and a point of its own in the next. In the first
 * agreement scale `plutôt pas d'accord` and `pas d'accord` share the second point, which makes
 * five points, or four without the middle. In the next they are the third and the second, which
 * makes seven or six. Answers that hold both thus belong to the longer one. The scale from `très
 * mauvais` to `excellent` overlaps with the pair `mauvais/bon`, but adds words such as `horrible`
 * and `excellent`, which no step before or after an end could form.
 */
const FRENCH: Wording = {
  twoSided: [
    {
      ends: 'insatisfait/satisfait, mécontent/content, improbable/probable, difficile/facile, mauvais/bon, négatif/positif, confus/clair, inconfortable/confortable, inapproprié/approprié, faible/élevé, lent/rapide',
      steps: [
        '~',
        'très ~, ~',
        'très ~, plutôt ~|assez ~|un peu ~',
        'extrêmement ~, plutôt ~|assez ~|un peu ~',
        'extrêmement ~, ~',
        'extrêmement ~, modérément ~|moyennement ~, légèrement ~|un peu ~',
        'très ~, ~, plutôt ~|assez ~|un peu ~',
      ],
      middle: 'ni + ni -|ni - ni +|neutre|ni l’un ni l’autre|moyen|moyenne',
    },
  ],
  oneSided: [
    'pas du tout ~, légèrement ~|un peu ~|peu ~|pas très ~|pas si ~, modérément ~|moyennement ~|assez ~|plutôt ~, très ~, extrêmement ~',
    'pas du tout ~, peu ~|plutôt pas ~|pas très ~|pas vraiment ~, plutôt ~|assez ~, très ~|tout à fait ~',
    'pas du tout ~, peu ~|plutôt pas ~|un peu ~, moyennement ~, assez ~|plutôt ~, très ~|tout à fait ~',
  ],
  fixed: [
    "pas du tout d'accord|fortement en désaccord|tout à fait en désaccord, plutôt pas d'accord|pas d'accord|en désaccord|plutôt en désaccord, (ni d'accord ni pas d'accord|ni d'accord ni en désaccord|ni en accord ni en désaccord|neutre|sans opinion), plutôt d'accord|d'accord, tout à fait d'accord|fortement d'accord|entièrement d'accord",
    "pas du tout d'accord|fortement en désaccord, pas d'accord|en désaccord, plutôt pas d'accord|plutôt en désaccord, (ni d'accord ni pas d'accord|ni d'accord ni en désaccord|neutre), plutôt d'accord, d'accord, tout à fait d'accord|fortement d'accord",
    'certainement pas|absolument pas|sûrement pas, probablement pas, (peut-être|peut-être que oui peut-être que non), probablement|probablement oui|probablement que oui, certainement|certainement oui|absolument|sûrement',
    'pas du tout|rien du tout|aucun, un peu|très peu, modérément|moyennement, beaucoup, énormément',
    'jamais, rarement|presque jamais, parfois|de temps en temps|occasionnellement, souvent|la plupart du temps|généralement|presque toujours, toujours',
    'jamais, rarement, parfois|de temps en temps, souvent, très souvent',
    'jamais, parfois, environ la moitié du temps|la moitié du temps, la plupart du temps, toujours',
    'très mauvais|horrible|terrible, mauvais|médiocre, moyen|passable, bon, excellent|très bon',
    'mauvais|médiocre, passable|moyen|correct, bon, très bon, excellent',
    'bien pire|beaucoup moins bien, un peu pire|un peu moins bien, (à peu près pareil|à peu près identique|identique), un peu mieux, beaucoup mieux|bien mieux',
  ],
}

/**
 * Words that change with gender have a pair for each form, as `insatisfecho/satisfecho` and
 * `insatisfecha/satisfecha`, so that a scale stays in one form throughout: `muy ~, algo ~` on the
 * second gives `muy insatisfecha`, `algo insatisfecha`, `algo satisfecha`, `muy satisfecha` round
 * the middle. The middle is written in both orders, `ni satisfecha ni insatisfecha` and the
 * reverse. Among the one-sided scales `bastante ~` is another way to say `algo ~` where there are
 * four points, but a point between `algo ~` and `muy ~` where there are five, so answers with both
 * belong to the longer.
 */
const SPANISH: Wording = {
  twoSided: [
    {
      ends: 'insatisfecho/satisfecho, insatisfecha/satisfecha, improbable/probable, difícil/fácil, malo/bueno, mala/buena, negativo/positivo, incómodo/cómodo, confuso/claro, inadecuado/adecuado, bajo/alto, lento/rápido',
      steps: [
        '~',
        'muy ~, ~',
        'muy ~, algo ~|un poco ~',
        'extremadamente ~|sumamente ~|totalmente ~, algo ~|un poco ~',
        'extremadamente ~|sumamente ~, ~',
        'extremadamente ~|sumamente ~, moderadamente ~, ligeramente ~|un poco ~',
        'muy ~, ~, algo ~|un poco ~',
      ],
      middle: 'ni + ni -|ni - ni +|neutral|neutro|regular|normal|medio|indiferente',
    },
  ],
  oneSided: [
    'nada ~|para nada ~, ligeramente ~|poco ~|un poco ~|no tan ~|no muy ~, moderadamente ~|algo ~, muy ~, extremadamente ~|sumamente ~',
    'nada ~, poco ~, algo ~|bastante ~, muy ~',
    'nada ~, poco ~, algo ~|medianamente ~, bastante ~, muy ~',
  ],
  fixed: [
    'totalmente en desacuerdo|muy en desacuerdo|completamente en desacuerdo, en desacuerdo|algo en desacuerdo|parcialmente en desacuerdo, (ni de acuerdo ni en desacuerdo|neutral|neutro|indiferente), de acuerdo|algo de acuerdo|parcialmente de acuerdo, totalmente de acuerdo|muy de acuerdo|completamente de acuerdo',
    'totalmente en desacuerdo|muy en desacuerdo, en desacuerdo, algo en desacuerdo|parcialmente en desacuerdo, (ni de acuerdo ni en desacuerdo|neutral), algo de acuerdo|parcialmente de acuerdo, de acuerdo, totalmente de acuerdo|muy de acuerdo',
    'definitivamente no|seguro que no, probablemente no, (tal vez sí o tal vez no|tal vez|quizás|puede que sí puede que no), probablemente sí, definitivamente sí|seguro que sí',
    'nada|nada en absoluto|ninguno, un poco|poco, una cantidad moderada|moderadamente|algo, mucho|bastante, muchísimo',
    'nunca, rara vez|raramente|casi nunca, a veces|algunas veces|en ocasiones, a menudo|con frecuencia|frecuentemente|casi siempre|generalmente, siempre',
    'nunca, a veces|algunas veces, aproximadamente la mitad de las veces|la mitad de las veces|la mitad del tiempo, la mayoría de las veces|la mayor parte del tiempo, siempre',
    'muy malo|pésimo|terrible, malo|deficiente, regular|promedio|normal, bueno, excelente|muy bueno',
    'malo|deficiente, regular|aceptable, bueno, muy bueno, excelente',
    'mucho peor, algo peor|peor|un poco peor, (más o menos igual|igual|aproximadamente igual), algo mejor|mejor|un poco mejor, mucho mejor',
  ],
}

/**
 * Two scales of quality have five points each but cover different stretches. One starts lower, at
 * `pessimo`, and takes `ottimo` and `eccellente` as a single top; the other starts at `scarso` and
 * keeps them apart, with `ottimo` beside `molto buono` and `eccellente` above. Answers with both
 * `ottimo` and `eccellente` thus point to the second, and `pessimo` to the first. Joining the two
 * would lose that difference. In the two-sided steps `abbastanza ~` is the weakest: `molto ~, ~,
 * abbastanza ~` leads from `molto difficile` over `difficile` to `abbastanza difficile`, and then
 * to the middle.
 */
const ITALIAN: Wording = {
  twoSided: [
    {
      ends: 'insoddisfatto/soddisfatto, insoddisfatta/soddisfatta, improbabile/probabile, difficile/facile, negativo/positivo, scomodo/comodo, confuso/chiaro, inadeguato/adeguato, basso/alto, lento/veloce',
      steps: [
        '~',
        'molto ~, ~',
        'molto ~, abbastanza ~|piuttosto ~|un po’ ~|parzialmente ~',
        'estremamente ~, abbastanza ~|piuttosto ~|un po’ ~',
        'estremamente ~, ~',
        'estremamente ~, moderatamente ~, leggermente ~',
        'molto ~, ~, abbastanza ~|piuttosto ~|un po’ ~',
      ],
      middle: 'né + né -|né - né +|neutrale|neutro|medio|indifferente',
    },
  ],
  oneSided: [
    'per niente ~|per nulla ~|affatto ~, leggermente ~|poco ~|non molto ~|non così ~, moderatamente ~|abbastanza ~|piuttosto ~, molto ~, estremamente ~',
    'per niente ~|per nulla ~, poco ~, abbastanza ~, molto ~',
  ],
  fixed: [
    "fortemente in disaccordo|completamente in disaccordo|totalmente in disaccordo|molto in disaccordo|per niente d'accordo, in disaccordo|abbastanza in disaccordo|parzialmente in disaccordo|poco d'accordo, (né d'accordo né in disaccordo|neutrale|neutro|indifferente), d'accordo|abbastanza d'accordo|parzialmente d'accordo, fortemente d'accordo|completamente d'accordo|totalmente d'accordo|molto d'accordo",
    'sicuramente no|assolutamente no|certamente no, probabilmente no, (forse|forse sì forse no), probabilmente sì, sicuramente sì|assolutamente sì|certamente sì',
    'per niente|niente|nessuno, un po’|poco, moderatamente|abbastanza, molto, moltissimo',
    'mai, raramente|quasi mai, a volte|qualche volta|talvolta, spesso|di solito|quasi sempre, sempre',
    'mai, a volte|qualche volta, circa la metà delle volte|la metà delle volte, la maggior parte delle volte|il più delle volte, sempre',
    'pessimo|molto scarso|terribile, scarso, discreto|sufficiente|medio|nella media, buono, ottimo|eccellente',
    'scarso, discreto|sufficiente, buono, molto buono|ottimo, eccellente',
    'molto peggio|molto peggiore, un po’ peggio|leggermente peggiore, (più o meno uguale|più o meno lo stesso|uguale), un po’ meglio|leggermente migliore, molto meglio|molto migliore',
  ],
}

/**
 * A word has its place from the scale it stands in, not from its own meaning: `às vezes` is the
 * third point after `nunca` and `raramente`, but the second where `cerca de metade do tempo`
 * follows. That is why whole scales are listed and not single words with a rank. Two pairs may
 * also share an end, as `ruim/bom` and `mau/bom`: `muito bom` alone fits both, and it takes an
 * answer such as `muito ruim` to tell them apart. `discordo parcialmente` is one more spelling of
 * the second point in the scale of five, and the third point in that of seven.
 */
const PORTUGUESE: Wording = {
  twoSided: [
    {
      ends: 'insatisfeito/satisfeito, insatisfeita/satisfeita, improvável/provável, difícil/fácil, ruim/bom, mau/bom, negativo/positivo, desconfortável/confortável, confuso/claro, inadequado/adequado, baixo/alto, lento/rápido',
      steps: [
        '~',
        'muito ~, ~',
        'muito ~, um pouco ~|pouco ~|parcialmente ~',
        'extremamente ~, um pouco ~|pouco ~|parcialmente ~',
        'extremamente ~, ~',
        'extremamente ~, moderadamente ~, ligeiramente ~|levemente ~|um pouco ~',
        'muito ~, ~, um pouco ~',
      ],
      middle: 'nem + nem -|nem - nem +|neutro|indiferente|regular|médio|razoável',
    },
  ],
  oneSided: [
    'nada ~|nem um pouco ~|de modo algum ~, ligeiramente ~|levemente ~|pouco ~|um pouco ~|não muito ~|não tão ~, moderadamente ~|mais ou menos ~|razoavelmente ~, muito ~, extremamente ~',
    'nada ~, pouco ~, bastante ~|razoavelmente ~, muito ~',
  ],
  fixed: [
    'discordo totalmente|discordo fortemente|discordo completamente, discordo|discordo parcialmente|discordo em parte|discordo um pouco, (não concordo nem discordo|nem concordo nem discordo|neutro|indiferente), concordo|concordo parcialmente|concordo em parte|concordo um pouco, concordo totalmente|concordo fortemente|concordo completamente',
    'discordo totalmente, discordo, discordo parcialmente|discordo em parte|discordo um pouco, (não concordo nem discordo|nem concordo nem discordo|neutro), concordo parcialmente|concordo em parte|concordo um pouco, concordo, concordo totalmente',
    'definitivamente não|com certeza não|certamente não, provavelmente não, (talvez|talvez sim talvez não|pode ser que sim ou que não), provavelmente sim, definitivamente sim|com certeza sim|certamente sim',
    'nada|nenhum, um pouco|pouco, moderadamente|uma quantidade moderada, muito, muitíssimo|bastante',
    'nunca, raramente|quase nunca, às vezes|por vezes|algumas vezes, frequentemente|muitas vezes|geralmente|quase sempre, sempre',
    'nunca, às vezes|por vezes, cerca de metade do tempo|metade do tempo|cerca de metade das vezes, na maioria das vezes|a maior parte do tempo, sempre',
    'péssimo|muito ruim|terrível|muito mau, ruim|mau|fraco, regular|razoável|médio, bom, ótimo|excelente|muito bom',
    'ruim|mau|fraco, regular|razoável, bom, muito bom|ótimo, excelente',
    'muito pior, um pouco pior|pior, (mais ou menos igual|mais ou menos o mesmo|igual), um pouco melhor|melhor, muito melhor',
  ],
}

/**
 * The middle has seven patterns built from the ends, since both the joining words and the order
 * vary: `niet + en niet -` gives `niet tevreden en niet ontevreden`, while `+ noch -` gives
 * `tevreden noch ontevreden`. `moeilijk` is paired with three opposites, `makkelijk`,
 * `gemakkelijk` and `eenvoudig`, one pair for each. In the agreement scale of five, the low side
 * may be said by the opposite or by a denial: `mee oneens` and `niet mee eens` are one point,
 * `helemaal mee oneens` and `helemaal niet mee eens` the one below. The middle `niet mee eens en
 * niet mee oneens` begins like that denial, but is a wording of its own.
 */
const DUTCH: Wording = {
  twoSided: [
    {
      ends: 'ontevreden/tevreden, onwaarschijnlijk/waarschijnlijk, moeilijk/makkelijk, moeilijk/gemakkelijk, moeilijk/eenvoudig, onduidelijk/duidelijk, slecht/goed, negatief/positief, onbelangrijk/belangrijk, oncomfortabel/comfortabel, ongepast/gepast, laag/hoog, langzaam/snel',
      steps: [
        '~',
        'zeer ~|heel ~|erg ~, ~',
        'zeer ~|heel ~|erg ~, enigszins ~|een beetje ~|redelijk ~',
        'uiterst ~|extreem ~|uitermate ~, enigszins ~|een beetje ~',
        'uiterst ~|extreem ~, ~',
        'uiterst ~|extreem ~, matig ~|redelijk ~, enigszins ~|een beetje ~',
        'zeer ~|heel ~, ~, enigszins ~|een beetje ~',
      ],
      middle:
        'niet + en niet -|niet + niet -|niet - niet +|+ noch -|- noch +|noch + noch -|noch - noch +|neutraal|gemiddeld|matig',
    },
  ],
  oneSided: [
    'helemaal niet ~|totaal niet ~, enigszins ~|een beetje ~|niet zo ~|weinig ~, matig ~|redelijk ~|tamelijk ~, zeer ~|heel ~|erg ~, uiterst ~|extreem ~',
    'helemaal niet ~|totaal niet ~, niet zo ~|niet erg ~|weinig ~, redelijk ~|tamelijk ~|enigszins ~, zeer ~|heel ~|erg ~',
  ],
  fixed: [
    'helemaal mee oneens|zeer mee oneens|sterk mee oneens|volledig mee oneens|helemaal niet mee eens, mee oneens|enigszins mee oneens|een beetje mee oneens|niet mee eens, (niet mee eens en niet mee oneens|niet mee eens niet mee oneens|noch mee eens noch mee oneens|mee eens noch mee oneens|neutraal), mee eens|enigszins mee eens|een beetje mee eens, helemaal mee eens|zeer mee eens|sterk mee eens|volledig mee eens',
    'helemaal mee oneens|zeer mee oneens, mee oneens, enigszins mee oneens|een beetje mee oneens, (niet mee eens en niet mee oneens|niet mee eens niet mee oneens|neutraal), enigszins mee eens|een beetje mee eens, mee eens, helemaal mee eens|zeer mee eens',
    'zeker niet|absoluut niet|beslist niet, waarschijnlijk niet, (misschien|misschien wel misschien niet), waarschijnlijk wel|waarschijnlijk, zeker wel|absoluut wel|beslist wel|zeker',
    'helemaal niet|helemaal niets|niets, een beetje|weinig, redelijk veel|matig|een redelijke hoeveelheid, veel, heel veel|zeer veel',
    'nooit, zelden|bijna nooit, soms|af en toe, vaak|meestal|bijna altijd, altijd',
    'nooit, soms, ongeveer de helft van de tijd|ongeveer de helft van de keren, meestal|de meeste tijd, altijd',
    'zeer slecht|heel slecht|vreselijk, slecht, matig|gemiddeld|redelijk, goed, uitstekend|zeer goed',
    'slecht, matig|redelijk|voldoende, goed, zeer goed|heel goed, uitstekend',
    'veel slechter, iets slechter|slechter, (ongeveer hetzelfde|hetzelfde|ongeveer gelijk), iets beter|beter, veel beter',
  ],
}

/** Scales that people write themselves, seldom with other points than these. */
const SELDOM: Wording = {
  twoSided: [
    {
      ends: 'unsatisfied/satisfied',
      steps: ['~', 'very ~, ~', 'very ~, somewhat ~', 'extremely ~, ~'],
      middle: 'neither + nor -|neither - nor +|neutral|neither',
    },
  ],
  oneSided: [
    'not at all ~, slightly ~|somewhat ~|a little ~, moderately ~|fairly ~, ~, very ~',
    'not at all ~, somewhat ~|slightly ~, ~, very ~',
    'not at all ~, slightly ~|somewhat ~, ~, very ~, extremely ~',
    'not at all ~, somewhat ~, moderately ~, very ~, extremely ~',
    'not at all ~, slightly ~, somewhat ~, moderately ~, very ~',
    'überhaupt nicht ~|gar nicht ~, weniger ~|wenig ~|etwas ~|eher ~, ~, sehr ~',
    'pas du tout ~, peu ~|plutôt pas ~, ~, très ~',
    'pas du tout ~, peu ~|plutôt pas ~, moyennement ~|assez ~, ~, très ~',
    'nada ~, poco ~, ~, muy ~',
    'nada ~, poco ~, algo ~|bastante ~, ~, muy ~',
    'nada ~, pouco ~, ~, muito ~',
    ...FURTHER_DEGREES,
  ],
  fixed: [
    'never, rarely|seldom, sometimes|occasionally, often, very often, always',
    'gar nicht wichtig|überhaupt nicht wichtig|sehr unwichtig, eher unwichtig|unwichtig, (teils teils|teils/teils|weder noch|neutral), eher wichtig|wichtig, sehr wichtig',
    'helemaal niet belangrijk|zeer onbelangrijk, niet belangrijk|onbelangrijk, (neutraal), belangrijk, zeer belangrijk|heel belangrijk',
    'pas du tout satisfait, plutôt pas satisfait|pas satisfait|peu satisfait, (ni satisfait ni insatisfait|neutre), plutôt satisfait|satisfait, très satisfait|tout à fait satisfait',
    'pessima, scarsa, discreta|sufficiente|media|nella media, buona, ottima|eccellente',
    'péssima|muito ruim|muito má, ruim|má|fraca, regular|razoável|média, boa, ótima|excelente|muito boa',
    'poor, fair, average, good, excellent|very good',
    'poor, below average, average, above average, excellent',
    'definitely not, probably not, (might or might not|maybe|not sure|unsure), probably, definitely',
    "never|never used|never used it|i don't use it, less than monthly|less than once a month|less often|rarely, monthly, weekly, daily",
    'none, low, medium|moderate, high',
    'none, mild, moderate, severe',
    'none, mild, moderate, severe, very severe',
    'very poor, poor, fair|average, good, very good, excellent',
    'nie|niemals, selten, manchmal|gelegentlich, oft|häufig, sehr oft|sehr häufig, immer',
    'jamais, rarement, parfois|de temps en temps, souvent, très souvent, toujours',
    'nunca, rara vez|raramente, a veces|algunas veces, a menudo|con frecuencia, muy a menudo|con mucha frecuencia, siempre',
    'mai, raramente, a volte|qualche volta|talvolta, spesso, molto spesso, sempre',
    'nunca, raramente, às vezes|por vezes|algumas vezes, frequentemente|muitas vezes, muito frequentemente|com muita frequência, sempre',
    'nooit, zelden, soms|af en toe, vaak, heel vaak|zeer vaak, altijd',
  ],
}

/** All steps that one scale or another has, for those that leave out other ones. */
const WITH_ALL_STEPS: Wording = {
  twoSided: [
    {
      ends: 'dissatisfied/satisfied, unlikely/likely, difficult/easy',
      steps: ['extremely ~, very ~, ~, somewhat ~'],
      middle: 'neither + nor -|neither - nor +|neutral|neither',
    },
  ],
  oneSided: [
    'not at all ~, slightly ~, somewhat ~, moderately ~, very ~, extremely ~',
    'not at all ~, slightly ~, somewhat ~, moderately ~, ~, very ~, extremely ~',
  ],
  fixed: ['very poor, poor, fair, average, good, very good, excellent'],
}

/** The next are looked at only where none of those before fits: each more is a question more. */
export const WORDINGS: readonly (readonly Wording[])[] = [
  [ENGLISH, GERMAN, FRENCH, SPANISH, ITALIAN, PORTUGUESE, DUTCH, FURTHER],
  [SELDOM],
  [WITH_ALL_STEPS],
  [EVERYDAY],
]
