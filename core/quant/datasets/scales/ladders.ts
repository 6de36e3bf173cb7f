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
  'základní|základné, vyučen|vyučení|vyučen/a|středoškolské bez maturity|středoškolské bez maturity (vyučen), maturita|střední s maturitou|středoškolské s maturitou|středoškolské|stredoškolské, vyšší odborné, vysokoškolské|vysokoškolské vzdělání, doktorské',
  'nincs, általános iskola|alapfokú|8 általános, szakmunkás|szakiskola, középfokú|érettségi|középiskola, felsőfokú|főiskola|egyetem|diploma, phd|doktori',
  'ilkokul|ilköğretim, ortaokul, lise, ön lisans|yüksekokul, lisans|üniversite, yüksek lisans, doktora',
  'начальное, основное|неполное среднее, среднее|среднее общее, среднее специальное|среднее профессиональное, неоконченное высшее|незаконченное высшее|неполное высшее, высшее|бакалавриат, магистратура, учёная степень|аспирантура',
  '小学|小学校|小学及以下, 初中|中学|中学校|初中及以下, 高中|高校|高中/中专|中专|高等学校, 専門学校|大专|専門学校・短大, 短大|短期大学, 本科|大学|大学本科, 硕士|研究生|大学院|硕士及以上|研究生及以上|修士, 博士',
  '초등학교|초졸, 중학교|중졸, 고등학교|고졸, 전문대|전문대졸|전문대학, 대학교|대졸|대학교 졸업, 대학원|대학원 이상|석사, 박사',
]

let ladders: readonly ReadonlyMap<string, number>[] | undefined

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
  if (answers.length < FEWEST_STEPS) return null
  ladders ??= LADDERS.map(stepsOf)
  const ladder = ladders.find((steps) => answers.every((answer) => steps.has(answer)))
  const placeOf = (answer: string) => ladder?.get(answer) ?? 0
  return ladder && new Set(answers.map(placeOf)).size === answers.length
    ? [...answers].sort((a, b) => placeOf(a) - placeOf(b))
    : null
}
