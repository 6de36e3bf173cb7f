import { withoutMarks } from '../lines/marks'
import { STOPS } from '../lines/sentence-ends'
import { BEGINS_WITH_TIME, turnOn } from '../lines/turn'
import { SMALL } from '../names/name-shapes'
import { asAside } from './asides'

/**
 * "Transcription", "recording" and "interview", as far as all their forms begin alike: programs and people say so
 * where a talk ends, as in "Ana stopped transcription", "Transcribed by …", "[End of recording]".
 */
const CLOSES = new RegExp(
  [
    'trans[ck]ri|trascri|transskri|transkry|litteroin|přepis|prepis|átírás|leirat|транскри|расшифров|стенограм|μεταγραφ|απομαγνητοφ',
    'النسخ|التفريغ|תמלול|转录|轉錄|转写|文字起こし|기록을|녹취|전사|ถอดเสียง|ถอดความ|phiên âm|gỡ băng|ट्रांसक्रिप्|प्रतिलेख|رونویسی|پیاده‌سازی',
    '^\\P{L}*以上\\P{L}*$|end of (?:the )?(?:audio|tape|file|session|call)|recording|aufnahme|aufzeichnung|enregistrement|grabaci|gravaç|enregistrament|registrazion|opname|nagrani|nahráv|záznam',
    'inspelning|optagelse|opptak|tallen|nauhoit|äänity|felvétel|înregistr|kayd|kayıt|snimk|snimanj|запис|ηχογράφ|μαγνητοφ',
    'التسجيل|הקלטה|录音|錄音|録音|녹음|การบันทึก|บันทึกเสียง|ghi âm|rekaman|रिकॉर्डिंग|ضبط',
    'interview|interviu|entretien|entrevista|intervist|wywiad|rozhovor|intervju|haastattelu|interjú|görüşme|интервью|інтерв|συνέντευξ',
    'المقابلة|הריאיון|הראיון|访谈|訪談|采访|インタビュー|인터뷰|면담|การสัมภาษณ์|phỏng vấn|wawancara|साक्षात्कार|مصاحبه',
    'kurekodi|mahojiano|ریکارڈنگ|انٹرویو|রেকর্ডিং|সাক্ষাৎকার',
  ].join('|'),
  'iu',
)

/** `Interviewer (0:05)`, `Interviewer - Why? #0:05#`, `[Interviewer] Why?` */
const BEHIND_NAME = /[:：]|\.?[-–—]\s|[;#>|\t\]】]|[([（]?\d+:\d|[([（]\d/u

/** An address ends none. */
const ENDS_SENTENCE = new RegExp(`[${STOPS};]["”“»」』]*$`, 'u')
/** In Thai, nothing ends one. */
const HAS_WORDS = /(?::\s|：|\t|\]\s*\[[^[\]]+\])\s*\S/
const MOST_WORDS = 8
const LONGEST = 80
/** "dr. Lukas Novak stopped transcription", and "Ana's iPhone" may, too. */
const BEGINS_SMALL = new RegExp(`^${SMALL}(?!\\p{L}*\\.|\\p{Lu}|\\p{L}*\\s\\p{Lu})`, 'u')
/** In lines with something in them, from the end. */
const MOST_CLOSING = 3
const FEWEST_ABOVE = 4

/** Lines in which nobody says those below a talk that tell where it ends, or who wrote it down. */
export function withClosingAside(lines: readonly string[]): readonly string[] {
  const filled = lines.flatMap((line, index) => (line.trim() ? [index] : []))
  const plain = (index: number) => withoutMarks(lines[index]!).trim()
  const words = (index: number) => plain(index).replace(/^\P{L}+/u, '')
  const closes = (index: number, place: number) => {
    const above = plain(filled[place - 1]!)
    const isName = above.split(/\s+/).length <= MOST_WORDS && !HAS_WORDS.test(above)
    const isBelowName =
      turnOn(above, 0)?.hasWords === false ||
      (isName && BEGINS_WITH_TIME.test(above) && !ENDS_SENTENCE.test(above))
    // A paragraph whose lines were broken may go on there.
    const begins = !lines[index - 1]!.trim() || !BEGINS_SMALL.test(plain(index))
    // `Interviewer (0:05)` stands above her words.
    const [begin = ''] = words(index).split(BEHIND_NAME)
    const isNamed = filled.some((other) => other < index && words(other).startsWith(begin))
    return tellsOfEnd(plain(index)) && begins && !isBelowName && !isNamed
  }
  const last = Math.max(FEWEST_ABOVE, filled.length - MOST_CLOSING)
  // "[Recording resumed]" closes nothing.
  const nameOn = (index: number) => words(index).split(BEHIND_NAME)[0]!.trim()
  const isHeardAgain = (index: number) =>
    filled.some((other) => other < index && nameOn(other) === nameOn(index))
  const first = filled.find(
    (index, place) =>
      place >= last && closes(index, place) && !filled.slice(place + 1).some(isHeardAgain),
  )
  return first === undefined
    ? lines
    : lines.map((line, index) => (index < first ? line : asAside(withoutMarks(line))))
}

/** "End of recording (transcribed by: M. Weber)" */
const BY = /(?<=\S)\s*[(（][^()（）]*[)）]$/

const tellsOfEnd = (line: string): boolean => {
  const words = line.replace(BY, '')
  return (
    words.length <= LONGEST &&
    words.split(/\s+/).length <= MOST_WORDS &&
    CLOSES.test(words) &&
    !ENDS_SENTENCE.test(words) &&
    (turnOn(words, 0)?.signAt ?? -1) < 0
  )
}
