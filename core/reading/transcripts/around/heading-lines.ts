import { hasColon } from '../lines/named-line'
import { AHEAD } from '../lines/turn'
import { SMALL } from '../names/name-shapes'
import { isHeadingWord } from '../speakers/names-alike'

const MOST_WORDS = 8
const LONGEST = 80
/** But for "4 november" */
const BEGINS_SMALL = new RegExp(`^[^\\p{L}\\p{N}]*${SMALL}`, 'u')

/** In Arabic, Persian, Urdu and Hebrew, parts are mostly counted in words. */
const ORDINAL =
  'الأول|الثاني|الثالث|الرابع|الأولى|الثانية|الثالثة|اول|دوم|سوم|چهارم|پہلا|دوسرا|تیسرا|ראשון|שני|שלישי|(?<=第)[一二三四五六七八九十]+'
/** Colons that are said have signs of their own here. */
const TOPIC = String.raw`(?:(?:,|\s*[:：\p{Co}]|\s[–—-](?=\s))\s*[^\s\d].*)?`
/** `Part 2`, `Part 2: Shopping`, `Tape 2, Side A`, `2. rész`, `第二部：買い物` */
export const COUNTED_PART = new RegExp(
  `^第? ?((?:[\\p{L}\\p{M}]+ )?[\\p{L}\\p{M}]* ?)(?:\\p{N}{1,2}|${ORDINAL})(\\. [\\p{L}\\p{M}]+|\\p{L}{0,2})${TOPIC}$`,
  'u',
)
/** `2. Shopping`: several are a list. */
export const ITEM_OF_LIST = /^\p{N}{1,2}[.)]\s/u
/** `--- Break ---`, `== Shopping ==` */
const FRAMED = /^([-–—=*_~#+])\1*\s*\p{L}.*\1$/su
/** "(Phone rings)", "（電話が鳴る）", "[약 2분간 중단]". "[laughs]" and "（笑）" are theirs who speak. */
const HAPPENS = new RegExp(
  `^[[(（【](?:${[
    '\\p{Lu}[^\\s\\])）】]*\\s',
    '(?=\\P{L}*\\p{Lo})(?=(?:[^\\p{Lo}\\p{N}]*[\\p{Lo}\\p{N}]){4})[^\\])）】]+\\s',
    '(?=.*\\p{Script=Han}{2})(?:\\P{L}*\\p{Lo}){3}',
    '(?=.*\\p{Script=Han})(?:\\P{L}*\\p{Lo}){6}',
    '(?:\\P{L}*\\p{Script=Thai}){10}',
  ].join('|')})[^\\])）】]*[\\])）】]$`,
  'u',
)
/** What nobody understood was said by somebody, and so was a sigh. */
const UNCLEAR = new RegExp(
  [
    'unclear|inaud|unintell|unverst|nicht verst|onverst|incompr|inintel|ininteli|niezrozum|niewyra|nesrozum|nezrozum',
    'anlaşılm|неразборч|нерозбірл|нечутно|ακατάλ|epäselv|otydl|ohörb|uhørl|utydel|uforst|érthetet|neînțel|nerazum|không rõ|không nghe|tidak jelas',
    'haisik|অস্পষ্ট|अस्पष्ट|听不清|聽不清|聞き取れ|聞き取り不能|聴取不能|안 들림|불분명|들리지|غ[يی]ر واضح|غير مفهوم|غير مسموع|نامفهوم|آه |واضح نہیں|לא ברור|ไม่ชัด|ฟังไม่',
    // In scripts without capital letters, laughter looks as a phone that rings.
    'ہنس|हँस|हंस|হাস|হেসে|ضحك|تنهد|צוחק|נאנח|خند|หัวเราะ|ถอนหาย|웃|한숨|ため息|आह |আহ |آہ |দীর্ঘ|سکوت|خاموش|صمت|שתיקה|מהסס',
  ].join('|'),
  'iu',
)
/** A heading has no comma, and no sentence ends within it. */
const IN_SENTENCE = /[,،、，?!？！؟。।…]|\p{L}{3}\.\s/u
const TIME_AHEAD = new RegExp(`^${AHEAD}`, 'u')

/** Some programs write a time before these, too. */
export const wordsOfHeading = (line: string): string => {
  const words = line.replace(TIME_AHEAD, '')
  return isTitle(words) || isSurelyHeading(words) ? words : line
}

/** "Part 2: Shopping", "Topic: everyday life" */
const isTitle = (words: string): boolean =>
  COUNTED_PART.test(words) || isHeadingWord(/^(.{1,40}?)\s*[:：\p{Co}]/u.exec(words)?.[1] ?? '')

export const isSurelyHeading = (words: string): boolean =>
  FRAMED.test(words) ||
  (HAPPENS.test(words) && !UNCLEAR.test(words)) ||
  (isTitle(words) && !ITEM_OF_LIST.test(words) && /\p{L}$/u.test(words))

export function mayBeHeading(line: string): boolean {
  const words = wordsOfHeading(line)
  return (
    words.length <= LONGEST &&
    words.split(/\s+/).length <= MOST_WORDS &&
    /\p{L}/u.test(words) &&
    /[\p{L}\p{M}\p{N}]$/u.test(words) &&
    (isTitle(words) || !(BEGINS_SMALL.test(words) || hasColon(words) || IN_SENTENCE.test(words)))
  )
}
