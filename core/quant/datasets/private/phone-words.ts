import { asksForOneNumber } from '../numbers/numbered-things'

/** `Al 347…`, `på 20…`, `My wife has 9123…`: where somebody is reached */
const LEADS_THERE =
  /(?<!\p{L})(?:at|on|under|to|al|el|il|sul|allo|en|au|le|no|ao|o|pelo|op|på|pod|na|la|στο|το|на|по|за|sub|pe|has|hat|ha|heeft|har|má|ma|are|dùng)(?: \p{L}*(?:num|nomor|čísl|ном|αριθ)\p{L}*)? $/iu

/** In `EN 13432` stands no Spanish "en". */
export const leadsToNumber = (before: string): boolean =>
  LEADS_THERE.test(before) && !/\p{Lu}{2} $/u.test(before)

/** Those who want to be called say so, in whatever way. */
const ASKS_FOR_CALLS = new RegExp(
  [
    '(?<!\\p{L})(?:call|phone|mobile|cell|ring|reach|text|contact|tel|tlf|tfn|handy|nummer|num[eé]ro|número|n[uú]mer(?:em|u)?|nomor|numar|numur|čísl[oe]|gsm|sms)(?!\\p{L})',
    'whats ?app|viber|telegram|telefon|teléfono|telefone|téléphon|puhelin|τηλέφων|телефон|my number|nummeret|numeroni|numaram|номер|αριθμ',
    '(?:an|zurück)ruf|erreich|appel|joindre|rappel|ll[aá]m[aeoá]|localiz|móvil|celular|ligar|chiam|cellulare|bel(?:len)? |træffes|treffes|soitta|dzwo[nń]|zavol|hívj|elérhet|sunați|arayabil|καλέσ|κινητ|звон|дзвон|обад',
    '[☎☏📞📱📲]|電話|連絡|电话|[打拨]\\d|手机|联系|전화|연락|번호|اتصل|الاتصال|هاتف|جوال|رقمي|להתקשר|טלפון|המספר שלי|gọi|số của|hubungi|telepon',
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

/** Shortly before it: `Order no. 482…`, `The order was 482…`, but not `I sent back an item. 482…` */
const THING = new RegExp(
  `(?<![\\p{Lu}\\p{Ll}])(?:${THINGS})([^\\d.,;!?]{0,20}(?:(?:(?<!\\p{L}{4})|(?<=n[ro]))\\.)?)[ :]*$`,
  'iu',
)

/** What shops and offices number, and people write about */
const SUBJECTS = [
  'prod\\p{L}+|art[iíy]\\p{L}+|mod[eèé]l\\p{L}*|r[ée]f[ée]r\\p{L}+|var(?:an?|en?)|tuot\\p{L}+|výrob\\p{L}+|zbož\\p{L}+',
  'termék\\p{L}*|ürün\\p{L}*|προϊόν\\p{L}*|μοντέλ\\p{L}+|товар\\p{L}*|артикул\\p{L}*|модел\\p{L}+|(?:ال)?منتج|ה?מוצר|sản phẩm',
  '[ck]ontra[ck]?t\\p{L}*|vertrag\\p{L}*|umow\\p{L}+|sml(?:ou|u)v\\p{L}+|szerződés\\p{L}*|договор\\p{L}*|r[ée][ck]lam\\p{L}+|complaint|beschwerde|request|anfrage|voucher|gutschein|coupon|[ck]up[oó]n|transa[ckz]\\p{L}+|payment|zahlung',
].join('|')

/** Right before it: `Product 402…`, `Modell Nr. 402…`, but not `Nice products! 402…` */
const SUBJECT = new RegExp(
  `(?:(?<!\\p{L})(?:${SUBJECTS})|商品|货|型|品|상품|제품)(?: ?(?:no|nr|n[°º]|num\\p{L}*|番号?|编?号|번호)\\.?)?[ :：#]*$`,
  'iu',
)

/** The thing itself stands behind: `482… numaralı sipariş`, `482… számla` */
const NUMBERED = /^ ?(?:számú|számla|rendelés|termék|numaralı|nolu|号)/u

const ANY_THING = new RegExp(`(?<![\\p{Lu}\\p{Ll}])(?:${THINGS})`, 'iu')

const OF_THINGS =
  /^ (?:min|mitt|mea|μου|saya|tôi|của tôi|שלי) |nummer|num(?:ber|[eé]ro)|n[uú]mer\p{L}*|čísl[oe]|num[aă]r\p{L}*|nomor|номер\p{L}*|αριθμ\p{L}*|번호/giu

const isToCall = (text: string): boolean => ASKS_FOR_CALLS.test(text.replace(OF_THINGS, ''))

/** Whether somebody wants to be called, or tells of "my number" where no order has one. */
export function wishIn(answer: string): 'call' | 'number' | null {
  if (isToCall(answer)) return 'call'
  return ASKS_FOR_CALLS.test(answer) && !ANY_THING.test(answer) ? 'number' : null
}

/**
 * Whether a number is that of an order, a parcel or a device: `named` so as in "Order no. 482…", or `told` of in
 * other words, as in "The order was 482…".
 */
export function ofThing(
  before: string,
  behind: string,
  wish: ReturnType<typeof wishIn>,
): 'named' | 'told' | null {
  if (wish !== 'call' && SUBJECT.test(before)) return 'told'
  const [, between] = THING.exec(before) ?? []
  // Who wants to be called may tell of an order, too, but then it stands before its own number.
  if (between === undefined) return wish !== 'call' && NUMBERED.test(behind) ? 'named' : null
  if (isToCall(between)) return null
  return wish === 'call' || between.replace(OF_THINGS, '').trim() ? 'told' : 'named'
}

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
