import { headerKey, withoutNumbering } from '../../model/answers'

/** What is counted or measured where "number" stands behind it, as in "Total number". */
const AMOUNT =
  'total|average|avg|mean|approx(?:imate)?|estimated|max(?:imum)?|min(?:imum)?|exact|actual|rough|final|overall|whole|round|the|an?|any|what|which|this|or|same|right|ideal|large|small|high|low|in|of|by|children|people|men|women|\\p{L}+(?<![su])s'

/**
 * How a header asks for the number of one thing, in each language: `Zimmernummer` is no `Anzahl der
 * Zimmer`. Where both have the same word, the thing tells: `Número de habitación`, not `de habitaciones`.
 */
const NUMBER_OF_ONE = new RegExp(
  [
    `(?<!\\p{L})(?!(?:${AMOUNT}) )\\p{L}+ (?:number|nr|#)(?![\\p{L}\\d]| (?:of|\\d))`,
    '(?:^|your )(?:room|table|seat|ticket|order|house|flat|bus|line|group|class|desk|bed|ward) no$',
    // German, Dutch, Swedish, Danish, Norwegian
    '(?:\\p{L}{3}|\\p{L}[- ])(?:nummer|numret|nr)(?!\\p{L}| ?\\d)',
    "(?:num[ée]ro|n ?[°º]) (?:de (?:la |l[’']|votre )?|du |d[’'])\\p{L}",
    '(?:n[úu]mero|n ?[°º]) (?:del? |do |da )(?:la |su |tu |seu |sua )?(?!gente|personal|pessoal|p[úu]blico)\\p{L}+(?<!s)(?!\\p{L})',
    "numero (?:del |della |dello |dell[’']|(?:di )?(?:camera|stanza|aula|tavolo|posto|ordine|biglietto|tessera|linea|gruppo|pratica|fattura|serie|prenotazione|protocollo)|numero pratica(?!\\p{L}))",
    '(?<!\\p{L})(?:numer|nr) (?!od )\\p{L}{3}|(?<!\\p{L})č[íi]slo (?!od |mezi |medzi )\\p{L}{3}',
    '(?<!lét|darab|gyerek|gyermek|óra|nap|tag|fő)szám(?!\\p{L})',
    'num[ăa]r(?:ul)? (?:de (?:serie|dosar|comand|bilet|rezerv)|(?!de |\\p{L}*lor(?!\\p{L}))\\p{L}{3})',
    'č[íi]slo$|(?:ый|ой|ий) номер$|^σειριακ|^(?:r[ée]f[ée]ren[cz][ei]?a?|referência|riferimento)(?:$| (?:d|of|ordin|n))',
    '(?:n |\\p{L}{3})numero(?!\\p{L})|(?<!\\p{L})(?:oda|masa|koltuk|bilet|sipariş|sınıf|kat) no$|numaras[ıi]',
    '^номер (?!от )\\p{L}{3}|номер(?:а|ом)? (?:ваш|сво|тво)|^αριθμ[όο]ς (?:του |της )?\\p{L}+(?<![ωώ]ν)(?!\\p{L})',
    '番号|番號|号码|號碼|编号|\\p{Script=Han}号$|^số (?:hồ sơ|vé|sê-?ri|đơn|phòng|bàn|ghế)(?!\\p{L})|(?:房间|房|桌|座位|门牌|车|订单)号|번호|رقم ال',
    '^(?:nomor|mã)(?!\\p{L})|מספר ה?(?:הזמנה|חדר|שולחן|כרטיס|חשבונית|פנייה|סידורי|תיק)(?!\\p{L})',
  ].join('|'),
  'u',
)

const ROOM =
  /^(?:room|zimmer|raum|chambre|salle|habitación|camera|stanza|aula|quarto|sala|kamer|lokaal|rum|sal|huone|pokój|pokoj|místnost|oda|комната|кабинет|аудитория|δωμάτιο|部屋|教室|房间|방|교실)$/

/** Whether it asks for the number of one thing, as `Booking number`. */
export const asksForOneNumber = (header: string): boolean =>
  NUMBER_OF_ONE.test(headerKey(withoutNumbering(header)))

/** Whether the numbers below it name something, as those of rooms do: nobody wants their mean. */
export function namesByNumber(header: string, numbers: readonly number[]): boolean {
  if (numbers.includes(0)) return false // no room has it
  const key = headerKey(withoutNumbering(header))
  return NUMBER_OF_ONE.test(key) || (ROOM.test(key) && numbers.every((number) => number >= 100))
}
