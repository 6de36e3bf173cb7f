import { isCased, looksLikeName } from './name-shapes'
import { ADDRESSES, PERSONAL_ROLES, TITLES } from './personal-roles'
import { USUAL_FIRST_NAMES } from './usual-first-names'

const setOf = (...texts: readonly string[]) =>
  new Set(
    texts
      .flatMap((text) => text.toLowerCase().split(/\s+/))
      .map((word) => word.replaceAll('_', ' ')),
  )
/** Short words are told apart by their accents: "Giá" is no Gia. */
const withoutAccents = (word: string): string =>
  word.length > 3 ? word.normalize('NFD').replace(/[\u0300-\u036f]/g, '') : word

const FIRST = setOf(...USUAL_FIRST_NAMES)
const BEGINS = new Set([...FIRST, ...setOf(TITLES)].map(withoutAccents))
const ALONE = setOf(...PERSONAL_ROLES)
const BEFORE_NAMES = setOf(ADDRESSES)

/** Somebody's initial, or "question". */
const ONE_LETTER = /^\p{Lu}\.?$/u

const CHINESE_FAMILIES =
  '王李张張刘劉陈陳杨楊赵趙黄吴吳徐孙孫胡朱林郭罗羅梁宋郑鄭谢謝韩韓唐冯馮萧蕭曹袁邓鄧傅沈彭吕呂苏蘇卢盧蒋蔣蔡贾賈魏薛潘杜戴姚谭譚廖邹鄒陆陸郝崔邱秦侯邵孟'

/** In Chinese, Japanese and Korean, the family's name stands first, and no blank behind it. */
const WITHOUT_BLANKS = new RegExp(
  `^(?:${[
    `[老小][${CHINESE_FAMILIES}]`,
    '阿\\p{Script=Han}',
    `[${CHINESE_FAMILIES}]\\p{Script=Han}{1,2}`,
    '(?:佐藤|鈴木|高橋|髙橋|田中|伊藤|渡辺|山本|中村|小林|加藤|吉田|山田|佐々木|山口|松本|井上|木村|斎藤|清水|山崎|阿部|池田|橋本|石川|山下|中島|石井|小川|前田|岡田|長谷川|藤田|後藤|近藤|村上|遠藤|青木|坂本|斉藤|福田|太田|西村|藤井|金子|岡本|藤原|中野|三浦|原田|中川|松田|竹内|小野|田村|中山|和田|石田|森田|上田|柴田|酒井|宮崎|工藤|大野|我妻|桜井|菅原|平野|大塚|千葉|久保|松尾|岩崎|木下|野口|野村|菊地|佐野|大西|杉山|浜田|水野|新井|古川|星野|早川|吉川|岩田|渡邉|渡邊|高田|丸山|今井|河野|増田|安藤|島田|谷口|宮本|武田|上野|内田|高木|村田|小島|樋口|川口|永井|松尾|服部|本田|五十嵐|川崎|飯田|小松|小西|辻|関|森) ?[\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}]{0,4}',
    '[김이박최정강조윤장임한오서신권황안송류전홍]?(?:지훈|민준|서연|지우|하은|도윤|민석|준호|영희|철수|지은|민수|수진|영수|미영|현우|지영|은지|유진|성민|동현|준영|지현|민지|수빈|예진|태호|정훈|상훈|재현|승현|혜진|은영|미경|영호|경숙|정숙)',
    '[\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}ー]{1,5}(?:さん|様|氏|先生|部長|課長|係長|店長|女士|小姐|老师|老師|师傅|師傅|经理|經理)',
    '[가-힣]{1,4} ?(?:씨|님|선생님|부장|과장|대리|팀장|엄마|아빠|어머니|아버지)',
  ].join('|')})$`,
  'u',
)

/** `Wayan (moderator)`, `母（調査者）` */
const IN_BRACKETS = /\S(?: \(|（)([^()（）]+)[)）]$/

const ROLES = [...ALONE]

/** `Resp.`, `Part.`, `Befr.`: what somebody is called by, with its end left out. */
export function isShortRole(name: string): boolean {
  const [, begin = ''] = /^(\p{L}{3,7})\.$/u.exec(name) ?? []
  const small = begin.toLowerCase()
  return (
    begin !== '' && ROLES.some((role) => role.startsWith(small) && role.length > small.length + 2)
  )
}

/** Whether many people have this first name, written in any way: `renzo` */
export const isFirstName = (word: string): boolean => FIRST.has(word.toLowerCase())

/** Whether many people are called so: `Wouter de Boer`, `Maj-Britt`, `Coach Els`, `Waiter 2`, `Q`. */
export const isCommonName = (name: string): boolean => {
  const called = name.toLowerCase()
  const words = called.split(/[^\p{L}\p{M}]+/u)
  const [first = ''] = words
  // Where no capital letter tells a name, others may be words.
  const own = isCased(name) ? words.filter((word, at) => at === 0 || word.length > 1) : [first]
  const isNamed = own.some((word) => BEGINS.has(withoutAccents(word)))
  return (
    // "Wouter said" is nobody.
    ((isNamed || (BEFORE_NAMES.has(first) && /\s/.test(name))) && looksLikeName(name)) ||
    ALONE.has(IN_BRACKETS.exec(called)?.[1] ?? '') ||
    ALONE.has(called.replace(/\s*\p{N}+$|\s\p{L}$|[:*/_·(]\p{Ll}{1,5}\)?$/gu, '')) ||
    ONE_LETTER.test(name) ||
    WITHOUT_BLANKS.test(name.replace(/（[^（）]+）$/, ''))
  )
}
