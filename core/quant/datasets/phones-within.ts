import { isMoney } from './currencies'
import { asksForOneNumber } from './numbered-things'

/** Digits that blanks and signs may part, as far as they belong together. */
const FIGURES = /(?:\+ ?)?\(?\d(?:[ \u00a0()/.-]{0,3}\d){6,}/g
const FEWEST = 7
/** With a country's code, and without the + before it. */
const MOST = 15
const MOST_AT_HOME = 13

/** What is written without blanks, or with a word's ending behind: `电话138…`, `010-1234-5678로`, `ל-050…` */
const LETTER = /[\p{Lu}\p{Ll}\d_@#]/u

/** `14.05.2026`, `2026-03-02`, `01/2024`, but not `03-2012-3456` */
const DATE =
  /(?<!\d)(?:\d{1,2}([./-])\d{1,2}\1(?:19|20)\d\d|(?:0?[1-9]|1[0-2])[./-](?:19|20)\d\d(?![.-]\d)|(?:19|20)\d\d[./-]\d{1,2})(?!\d)/
const YEAR = /^(?:19|20)\d\d$/
/** `1 200 300`, `350.120` */
const AMOUNT = /^\d{1,3}(?:[ \u00a0.]\d{3})*$/
const SHORT = /^\d{4}$/

/** `Al 347…`, `på 20…`: where somebody is reached */
const LEADS_THERE =
  /(?<!\p{L})(?:at|on|under|to|al|el|il|sul|allo|en|au|no|ao|pelo|op|på|pod|na|la|στο|на|по|за|sub|pe) $/iu

/** Those who want to be called say so, in whatever way. */
const ASKS_FOR_CALLS = new RegExp(
  [
    '(?<!\\p{L})(?:call|phone|mobile|cell|ring|reach|text|contact|tel|tlf|tfn|handy|nummer|num[eé]ro|número|n[uú]mer(?:em|u)?|nomor|numar|numur|gsm|sms)(?!\\p{L})',
    'whats ?app|viber|telegram|telefon|teléfono|telefone|téléphon|puhelin|τηλέφων|телефон|my number|nummeret|numeroni|numaram|номер|αριθμ',
    '(?:an|zurück)ruf|erreich|appel|joindre|rappel|ll[aá]m[aeoá]|móvil|celular|ligar|chiam|cellulare|bel(?:len)? |træffes|treffes|soitta|dzwoń|zavol|hívj|elérhet|sunați|arayabil|καλέσ|κινητ|звон|дзвон|обад',
    '電話|連絡|电话|[打拨]\\d|手机|联系|전화|연락|번호|اتصل|الاتصال|هاتف|جوال|رقمي|להתקשר|טלפון|המספר שלי|gọi|số của|hubungi|telepon',
  ].join('|'),
  'iu',
)

/** What else has a long number */
const THINGS = [
  '(?:barcode|tracking|pin|code|kode?|código|codice|password|passwort|art|sn|s/n|order|booking|ticket|case|invoice|reference|ref|serial|isbn|ean|gtin|item|article|version|build|error|id|account)s?(?:nummer|nr)?(?!\\p{L})',
  '\\p{L}*(?:bestel|auftrag|rechnung|vorgang|artikel|ticket|serien|kunden|factuur|ordre|faktura|tilaus|lasku)\\p{L}*',
  'commande|facture|dossier|réservation|pedido|factura|reserva|ordine|fattura|prenotazione|encomenda|nota(?: fiscal)?(?!\\p{L})|zamówieni\\p{L}*|faktur\\p{L}*|objednávk\\p{L}*',
  '\\p{L}*rendelés\\p{L}*|számla|comand\\p{L}*|comenzi\\p{L}*|sipariş\\p{L}*|fatura\\p{L}*|παραγγελ\\p{L}*|τιμολόγι\\p{L}*|заказ\\p{L}*|сч[её]т\\p{L}*|замовлен\\p{L}*|рахун\\p{L}*|поръчк\\p{L}*|фактур\\p{L}*',
  '注文番?号?|請求書|伝票|订单号?|訂單|发票|發票|주문 ?(?:번호)?|청구서|송장|(?:ال)?(?:طلب|فاتورة)|ה?הזמנה|ה?חשבונית|pesanan|đơn hàng|hóa đơn',
  // Bookings, parcels and what stands on a device
  '\\p{L}*(?:buchung|boeking|bokning|varau|foglal|bestilling|paket|pakke|csomag|rezerw|rezerv)\\p{L}*|parcel|package|colis|paquete|pacco|pacote|pacchetto|paczk\\p{L}*|bal[íi]k\\p{L}*|colet\\p{L}*|kargo|κράτησ\\p{L}*|δέμα\\p{L}*|брон\\p{L}*|посы?и?лк\\p{L}*',
  '(?:num[ée]ro|número|numero) (?:de|di) s[ée]rie|\\p{L}*seri(?:en?)?(?:numm?er\\p{L}*|al)|sarjanumero|sorozatszám|sériov\\p{L}*|seryjn\\p{L}*|num[ăa]rul de serie|nomor seri|seri numaras\\p{L}*|σειριακ\\p{L}*|сер[иі]йн\\p{L}*',
  '予約|荷物|製造番号|预订|包裹|序列号|예약|소포|일련번호|(?:ال)?(?:حجز|طرد|تسلسلي)\\p{L}*|ה?חבילה|סידורי|đặt chỗ|bưu kiện|sê-ri|pemesanan',
].join('|')

/** Shortly before it: `Order no. 482…`, `The order was 482…` */
const THING = new RegExp(
  `(?<![\\p{Lu}\\p{Ll}])(?:${THINGS})\\.?([^\\d.,;!?]{0,20}\\.?)[ :]*$`,
  'iu',
)
/** The thing itself stands behind: `482… numaralı sipariş`, `482… számla` */
const NUMBERED = /^ ?(?:számú|számla|rendelés|numaralı|nolu|号)/u

const ANY_THING = new RegExp(`(?<![\\p{Lu}\\p{Ll}])(?:${THINGS})`, 'iu')

const OF_THINGS =
  /nummer|num(?:ber|[eé]ro)|n[uú]mer\p{L}*|num[aă]r\p{L}*|nomor|номер\p{L}*|αριθμ\p{L}*|번호/giu

const isToCall = (text: string): boolean => ASKS_FOR_CALLS.test(text.replace(OF_THINGS, ''))

/** The numbers of people, and those that reach them: `Work number`, `Member number` */
const OF_PEOPLE = new RegExp(
  [
    '(?<!\\p{L})(?:your|my|best|work|home|day|daytime|evening|emergency|other|second|06|ihre|deine|votre|su|tu|seu|ditt|dit|twój|váš|ваш)[ -](?:number|nummer|n[uú]m[eé]ro|numer|číslo|номер)\\W*$',
    "priv|personal|dumneavoastr|επικοινων|تواصل|rückruf|urgen|emergen|notfall|notruf|dienst|conta[ct]t?|kontakt|контакт|личн|рабоч|домашн|особист|связ|зв[ʼ’']яз",
    'kund|medlem|mitglied|member|patient|pa[cz]ien|klient|client|customer|anst[äa]ll|ansat|asiakas|jäsen|potilas|henkilö|członk|pracown|konta|paszport|legitym|zákazn|člen|zaměst|účtu|pasu|průkaz',
    'ügyfél|tagsz|tagi|beteg|igazolvány|számlasz|adósz|membru|angajat|pa[sș]ap|cont(?:ului)?$|müşteri|üye|hasta|personel|hesap|kimlik|pasaport|öğrenci|student|πελάτ|μέλους|ασθεν|μητρώ|λογαριασμ|ταυτότ|διαβατ',
    'клиент|клієнт|член|пац[иі]ент|сотрудн|паспорт|студен|табельн|полис|会員|顧客|社員|患者|学籍|口座|保険|会员|客户|员工|学号|身份|护照|账号|微信|회원|고객|사원|환자|학번|계좌|여권',
    'عميل|عضوية|مريض|موظف|هوية|جواز|حساب|לקוח|חבר|מטופל|עובד|זהות|דרכון|חשבון(?!י)|khách|thành viên|bệnh nhân|nhân viên|hộ chiếu|cccd|tài khoản|pelanggan|anggota|pasien|karyawan|ktp|paspor|rekening',
  ].join('|'),
  'iu',
)

/** `Order number`: what stands below it has as many digits as a phone number, but seldom a 0 or + before them. */
export const areOrders = (texts: readonly string[], answers: readonly string[]): boolean =>
  texts.some(
    (text) =>
      (ANY_THING.test(text) || asksForOneNumber(text)) && !isToCall(text) && !OF_PEOPLE.test(text),
  ) && answers.filter((answer) => /^(?:\+|\(|0)/.test(answer)).length < answers.length / 4

/** `It was fine. 2012 3453`: a sentence of its own is about nothing else. */
const ENDS = /[.!?。！？…)\n][ \n]*$/
const BEGINS = /^[ .!?。\n]*$/

const toNumber = (text: string): number => Number(text.replace(/\D/g, ''))

/** `10 000 - 20 000`; in `1200-1500` both are as long as the halves of a phone number. */
function isRange(figures: string, amount: RegExp): boolean {
  const [from = '', to = '', ...others] = figures.split(/ ?- ?/)
  const areAmounts = others.length === 0 && amount.test(from) && amount.test(to)
  return areAmounts && toNumber(from) < toNumber(to)
}

/** `10 25 40 60`, `12 13 14 15`: sizes, seats and all else that stands in a row. */
function isRow(groups: readonly string[]): boolean {
  const numbers = groups.map(Number)
  const step = numbers[1]! - numbers[0]!
  const isEven = numbers.every((number, at) => at === 0 || number - numbers[at - 1]! === step)
  const isRound = groups.every((group) => (group.length > 2 ? /0$/ : /[05]$/).test(group))
  return groups.length > 2 && (isEven || isRound)
}

/** `1234567890`, `11111111`, `20260312`, `2024-2025` */
const NO_NUMBER =
  /^(?:(?:19|20)\d\d ?[-/] ?(?:19|20)\d\d|0?12345678\d*|(\d)\1+|20\d\d[01]\d[0-3]\d(?:\D.*)?|97[89]\d{10})$/

/** `206.555.0134`, `347/1234567`, `30/707-6647` */
const WITH_SIGNS = /^(?:\(?\d{3}\)?\.? ?\d{3}[.-]\d{4}|\d{3,4}\/\d{6,7}|\d\d\/\d{3}-?\d{4})$/

/** `688 423 000`, `45000000`: an amount, unless somebody asks to be called there. */
const ROUND = /^\d+000$|\D000$/

/** How numbers are grouped that begin with neither + nor 0: `347 12 34 558`, `(555) 123-4567`, `7270 9442`. */
function areGroupedAsPhone(figures: string, groups: readonly string[], isCalled: boolean): boolean {
  const [first = '', ...others] = groups
  if (/[./]/.test(figures) && !WITH_SIGNS.test(figures)) return false
  if (others.some((group) => group.length === 1)) return false
  if (first.length === 1 && !/^[1789]$/.test(first)) return false
  if (isRange(figures, AMOUNT)) return false
  if (isCalled) return true
  const isAmount = AMOUNT.test(figures) && (groups.length !== 3 || first.length < 3)
  const isShort = groups.join('').length < 9
  // `13432-2000` is a standard or a file of that year.
  const hasYear =
    YEAR.test(first) ||
    (groups.length === 2 && YEAR.test(others[0]!)) ||
    (isShort && groups.some((group) => YEAR.test(group)))
  return !isAmount && !hasYear && !isRange(figures, SHORT) && !isRow(groups)
}

/** `+49 170…`, `0170…`, `(206) 555-0134`: nothing else begins so. */
const PLAIN = /^(?:\+|\(?0|\(\d{3}\) ?\d{3}-\d{4})/

/** `0170 1234567` of `4 0170 1234567`, where a table stands before it */
const BEGINS_INSIDE = /(?<=\d\)? )(?:(?:\+|\(?0)(?!00)\d|\(\d{3}\) ?\d{3}-\d{4})/

/** `+420 627 994` of `+420 627 994 227 3.000.000`, where prices or a date stand behind it */
const BEGINNING = /^(?:\+ ?\d|\(?0\d|\(\d)(?:(?:[ \u00a0./-]|\)? ?)\d){8,}?(?= )/

/** `08.30 12.30 13.30`, `08-12 13-17`: opening hours */
const HOURS = /^\d\d(?:[.-]\d\d){1,3} /

/** `333 4567891`, as no amount or order is grouped, and what begins as each mobile number of its country */
const MOBILE =
  /(?<!\d)\d{2,3} \d{7,8}$|\p{Script=Han} ?1[3-9]\d{9}$|\p{Script=Greek} 69\d{8}$|\p{Script=Cyrillic} 89\d{9}$/u

/** Between two numbers: `0171 2345678 / 0341 223344`, `5035550134 5035550199` */
const BETWEEN = / +[/-] +| +(?=[+(])|(?<=\d{9}) +/

function isPhone(answer: string, figures: string, at: number): boolean {
  const before = answer.slice(Math.max(0, at - 40), at)
  const behind = answer.slice(at + figures.length, at + figures.length + 20)
  // `1,500,000 0170 1234567`
  const isPlain = PLAIN.test(figures) && !/\d[.,:]$/.test(before)
  const inside = isPlain || AMOUNT.test(figures) ? -1 : figures.search(BEGINS_INSIDE)
  if (inside > 0 && isPhone(answer, figures.slice(inside), at + inside)) return true
  const digits = figures.replace(/\D/g, '')
  if (isPlain && (digits.length > MOST || DATE.test(figures) || /^[.,:]\d/.test(behind))) {
    const [beginning] = BEGINNING.exec(figures) ?? []
    const isList = !beginning || HOURS.test(beginning) || isRow(beginning.match(/\d+/g) ?? [])
    if (!isList && isPhone(answer, beginning, at)) return true
  }
  if (digits.length > MOST) {
    const parts = figures.split(BETWEEN)
    return parts.length > 1 && parts.some((part) => isPhone(answer, part, answer.indexOf(part, at)))
  }
  if (digits.length < FEWEST || DATE.test(figures)) return false
  // `SKU-0123456`, `10:15`, but `Tel:0170`
  if (LETTER.test(before.slice(-1)) || /(?:\d[.,:/-]|[\p{Lu}\p{Ll}][/-])$/u.test(before))
    return false
  if (LETTER.test(behind.charAt(0)) || /^[.,:]\d/.test(behind)) return false
  if (NO_NUMBER.test(figures)) return false
  const thing = THING.exec(before)
  const isOrder = thing ? !isToCall(thing[1]!) : NUMBERED.test(behind) && !isToCall(answer)
  if (isPlain) {
    const isNamedSo = isOrder && !thing?.[1]?.replace(OF_THINGS, '').trim() && !isToCall(answer)
    return digits.length > 8 && !/^0\.\d+$/.test(figures) && !(isNamedSo && /^0/.test(figures))
  }
  const [unit = ''] = /^ ?[^\s\d.,;!?)]+/u.exec(behind) ?? []
  if (isMoney(`1 ${unit.trim()}`) || /\p{Sc} ?$/u.test(before)) return false
  if (isOrder) return false
  const isAsked = ASKS_FOR_CALLS.test(answer)
  if (ROUND.test(figures) && !isAsked) return false
  const isCalled = isAsked || (ENDS.test(before) && BEGINS.test(behind))
  const groups = figures.match(/\d+/g) ?? []
  if (digits.length > MOST_AT_HOME) return false
  // `The chair 4512345678 is broken`
  const isAmongWords = /\p{L} $|[^\P{L}\p{Lu}\p{Ll}]$/u.test(before) && /^ ?\p{L}/u.test(behind)
  const isTold =
    isCalled || groups.length > 2 || LEADS_THERE.test(before) || MOBILE.test(before + figures)
  if (isAmongWords && !isTold) return false
  if (groups.length === 1) return digits.length > 7
  return digits.length >= (isCalled ? 7 : 8) && areGroupedAsPhone(figures, groups, isCalled)
}

/** `627 994 227`, `206-555-0134`, `20 12 34 53`, `8 916 123-45-18` or `333 4567891` among other figures */
const AMONG_FIGURES =
  /(?<=^| )(?:\d{3}[ -]\d{3}[ -]\d{3,4}|\d\d(?: \d\d){3}|8 \d{3} \d{3}(?:[ -]\d\d){2}|\d{2,3} \d{7,8})(?= |$)/g

/**
 * Whether a phone number stands in what somebody told. Each country groups them in its own way, so what
 * counts is how many digits there are, and that they are no amount, date, range or order.
 */
export function holdsPhone(answer: string): boolean {
  let isAsked: boolean | undefined
  for (const { 0: figures, index } of answer.matchAll(FIGURES)) {
    if (isPhone(answer, figures, index)) return true
    // `Call me: 627 994 227 12.05.2024`
    isAsked ??= ASKS_FOR_CALLS.test(answer)
    if (!isAsked) continue
    for (const { 0: part, index: inside } of figures.matchAll(AMONG_FIGURES))
      if (isPhone(answer, part, index + inside)) return true
  }
  return false
}
