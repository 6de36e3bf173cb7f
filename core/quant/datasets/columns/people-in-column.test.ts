/*
 * Pins down what a column tells of people: the reason it is private, or what its reader should
 * look for where the code can't decide. The first table calls `piiOf` with a header and cells
 * alone; most of the others go through `guessColumn`, which also weighs the question and how the
 * answers repeat. Many rows come in pairs that differ only in the header or only in the answers,
 * and so mark where a rule stops. Such pairs have to be kept together when a rule changes. Cells
 * are mostly written as one text with ` / ` between them, and a reason of `null` means not
 * private.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../../test/cpu-time'
import { piiOf } from '../private/personal-data'
import { guessColumn } from './guess-columns'

/** `5 of 10 a@b.org` are five such answers and five others. */
const answers = (text: string): string[] => {
  // The `s` flag lets the answer run over several lines. Where the text has no such count, `exec`
  // gives null and the empty list leaves all four names undefined, which the next line relies on.
  const [, some, all, answer] = /^(\d+) of (\d+) (.*)$/s.exec(text) ?? []
  // Text without a count is a plain list of cells. An empty text gives one empty cell here, not an
  // empty list, so the caller has to filter it out.
  if (!answer) return text.split(' / ')
  return Array.from({ length: Number(all) }, (_, n) => (n < Number(some) ? answer : `other ${n}`))
}

// The counts mark how many cells must agree before the whole column takes their name. Eight IP
// addresses of ten are enough and seven are not, while five email addresses of ten already are. A
// single address within a sentence gives the weaker reason, `Some answers hold email addresses`.
// Rows without cells test the header alone, and the two rows of `Teilnehmer-ID` show that the same
// header can go either way by its cells: long numbers lead back to a person, `P07` does not.
test.each([
  ['E-mail address', '', 'Email addresses'],
  ['RecipientLastName', '', 'Names'],
  ['Company name', 'Acme', null],
  ['IPAddress', '', 'IP addresses'],
  ['ResponseId', '', 'An ID that leads back to the person'],
  ['ExternalDataReference', '', 'An ID that leads back to the person'],
  ['Teilnehmer-ID', '118005650501 / 118006395054', 'An ID that leads back to the person'],
  ['Teilnehmer-ID', 'P07 / P12', null],
  ['Location (Region)', 'North', 'Where someone is'],
  ['Date_of_birth:', '', 'Dates of birth'],
  ['Q1', '5 of 10 ana@example.org', 'Email addresses'],
  ['Q1', '1 of 10 Write to ana@example.org, please', 'Some answers hold email addresses'],
  ['Q1', '9 of 10 me @ home.', null],
  ['Q1', '8 of 10 130.92.34.66', 'IP addresses'],
  ['Q1', '7 of 10 130.92.34.66', null],
  ['Q1', '2001:db8::ff00:42:8329', 'IP addresses'],
  ['Time spent', '00:03:25 / 1:12:40', null],
  ['Q1', '044 123 45 67 / 0441234567', 'Phone numbers'],
  ['Q1', '12345678 / 23456789', null],
  ['Weight', '0.8734512345 / 1.0234567891', null],
  ['Q1', '8 of 9 +41 44 123 45 67 / ana@example.org', 'Some answers hold email addresses'],
  ['Q1', '2026-01-02 / 2026-01-03', null],
])('personal data under %s: %s', (header, text, reason) => {
  // Dropping empty cells turns the one empty cell of a row without answers into no cells at all,
  // so that only the header can give the reason. `piiOf` gets no third argument here, so nothing
  // is known of the question or of repeated answers.
  expect(piiOf(header, answers(text).filter(Boolean))).toBe(reason)
})

// With `Q12` for a header, `reasonOf` takes the question as the column's title. The rows wrap the
// same request in ways that surveys do: a lead-in before a dash, square or round brackets,
// asterisks, HTML tags, a curly apostrophe. The last three name a team, an app and email without
// asking for anything personal, so finding the word in the question must not be enough.
test.each([
  ['What is your name?', 'Names'],
  ['Contact details - Name', 'Names'],
  ['Your details [First name]', 'Names'],
  ['Name (optional)', 'Names'],
  ['Wie ist Ihre Telefonnummer?', 'Phone numbers'],
  ['Please give your home address:', 'Where someone is'],
  ['What should we call you?', 'Names'],
  ['Wie heißen Sie?', 'Names'],
  ['Q12 (Name)', 'Names'],
  ['First, what’s your *name*?', 'Names'],
  ['<p>What is your <b>name</b>?</p>', 'Names'],
  ['When were you born?', 'Dates of birth'],
  ['What is the name of your team?', null],
  ['How satisfied are you with the mobile app?', null],
  ['How often do you use email?', null],
])('a column with a code for its header is personal by its question: %s', (question, reason) => {
  // The answers are the same in each row and tell nothing by themselves, as the `null` rows show.
  // Any difference in the result therefore comes from the question.
  expect(guessColumn('Q12', question, ['a', 'b']).piiReason).toBe(reason)
})

// A header that names a phone, a website or an address may still ask for an opinion, so the
// answers have a say. One test is repetition: `Yes / No / Yes / Yes` has two distinct answers
// among four, and 2 <= 4 / 2 makes it a choice. Repetition alone doesn't settle it, though: `Phone
// (optional)` has five times `No` and one number, and stays private. Compare also `Mobile` with
// `Location`, which get opposite results for the same `4 / 5 / 3`.
test.each([
  ['How satisfied are you with the mobile app?', '4 / 5 / 3', null],
  ['Which of these channels do you use? [Email]', 'Yes / No / Yes / Yes', null],
  ['Rate these [Phone support]', '4 / 5 / 4 / 5', null],
  ['Phone (optional)', 'No / No / No / No / No / 0441234567', 'Phone numbers'],
  ['What do you like about our website?', 'The colours / All of it', null],
  ['Which website do you use most?', 'example.org / shop.example', 'Profiles and links'],
  ['What is your Instagram handle?', 'quilltarn / oona', 'Profiles and links'],
  ['What is missing in the mobile app?', 'Search / Nothing', null],
  ['Which street do you live in?', 'High Street / Elm Road', 'Where someone is'],
  ['Best phone to reach you?', '044 123 45 67 / none', 'Phone numbers'],
  ['What is your phone number?', '1 / 2', 'Phone numbers'],
  ['Location', '4 / 5 / 3', null],
  ['Cijfer voor de website', '4 / 5 / n.v.t. / 4 / 5', null],
  ['您给我们打过电话吗？', '是 / 否 / 是', null],
  ['Mobile', '4 / 5 / 3', 'Phone numbers'],
  ['channels/email', '1 / 0 / 1', null],
  ['Telefon', 'Ja / Nein / Ja', null],
  ['Time on social media (hours)', '2 / 1.5 / 0.5', null],
  ['Emails per day', '12 / 40 / 25', null],
  ['Website feedback', 'Too slow for me / I like the colours', null],
  ['Mobile app feedback', 'Too slow / Menus are confusing', null],
  ['Handy', 'iPhone 12 / Fairphone', null],
  ['Instagram', 'Daily / Weekly / Never / Daily', null],
  ['Instagram', 'oona / quilltarn', 'Profiles and links'],
  ['Email', 'anonymous / anonymous', 'Email addresses'],
  ['Employee number', '1–10 / 11–50 / 1–10 / 11–50 / 51+ / 51+', null],
  ['Birth weight (g)', '3200 / 2950 / 3410', null],
  ['Пощенски код', '4962 / 4798', 'Where someone is'],
  ['Birth year', '1971 / 1987 / 2003', 'Dates of birth'],
])('a question that names a phone or a website: %s %s', (header, text, reason) => {
  // The header doubles as the question, so the title is the same whether or not the header passes
  // for a column code. Here the cells are split directly, without the `5 of 10` shorthand of the
  // first table.
  expect(guessColumn(header, header, text.split(' / ')).piiReason).toBe(reason)
})

test.each([
  ['Prénom', 'Ana / Ben', 'Names'],
  ['Nombre', 'Ana / Ben', 'Names'],
  ['Nombre', '3 / 12', null],
  ['Participant', 'Ana / P07', 'Names'],
  ['Participant', 'P07 / P08 / Participant 9', null],
  ['Username', 'ana92 / ben', 'Names'],
  // Nothing but the answers tells.
  ['Q7', 'Ana Silva / Vincent van Gogh / Eva Maria Novak', 'Names'],
  ['Q7', 'Las Vegas / Las Vegas / Los Angeles', null],
  ['Ad', 'Işık / Oğuz / Işık / Oğuz / Gülşen / Gülşen', 'Names'],
  ['Ad', 'Tuncay / Gülşen / Tuncay / Tuncay / Gülşen / Tuncay / Tuncay', 'Names'],
  ['Кто вы?', 'Светлана / Алина / Рустам / Алина / Алина / Рустам / Светлана / Алина', 'Names'],
  ['Waarom?', 'Anders: prijs / Anders: vriend / Goede prijs', null],
  ['Ad', 'Sunrise / Ocean / Sunrise / Ocean / Sunrise', null],
  ['Who are you?', 'jürgen / Mary Ann / Quill T.', 'Names'],
  ['Name of participant', 'Quill Tarn / Oona', 'Names'],
  ['Name of product', 'Quill Tarn / Oona', null],
  ['Name of the service', 'Night Bus / Home Help', null],
  ['Name of service user', 'Quill Tarn / Oona', 'Names'],
  ['Altro', 'mia sorella', null],
  ['Please name your favourite', 'Quill Tarn / Oona', null],
  ['Q7', 'The search / is slow / Nothing', null],
  ['Q7', 'Jan 5, 2026 / Jan 7, 2026', null],
  ['Where do you live?', 'New York / San Francisco', null],
  // One of several columns, for those who chose "Email".
  ['Which channels? - Email', 'Email / Email', null],
  ['What is your name?', 'A', 'Names'],
  ['seed', '1803109667 / 1941866486', null],
  ['Period', '2019-2023 / 2020/2021', null],
  ['Build', '10.4.2.1 / 10.4.2.2 / 10.4.3.0 / 9.1.0.0', null],
  ['Build', '10.4.2.1 / 10.4.2.2', 'IP addresses'],
  ['What time did you come?', '8:41:00 PM / 7:10:00 AM', null],
  ['Ad', 'Radio / Poster / Flyer', null],
  ['Nome da criança', 'Zé / Zé / Íris / Íris', 'Names'],
  // Most leave it blank or write "no".
  ['Q7', 'no / @quill.k / - / @tarn_22', 'Profiles and links'],
  ['Anything else?', 'No / Nothing / Insta @quill_k', 'Profiles and links'],
  ['Anything else?', 'No / See linkedin.com/in/quill-tarn', 'Profiles and links'],
  ['Anything else?', 'No / quill.t (at) example.org', 'Some answers hold email addresses'],
  ['Anything else?', 'No / Open (at) night. Thanks', null],
  ['How can we reach you?', 'by mail / 0441234567 / not at all', 'Some answers hold phone numbers'],
  [
    'Where shall we send it?',
    'Elmstr. 5, 10969 Ulm / - / 7 Elm Rd, Leeds LS1 4QT',
    'Where someone is',
  ],
  ['Anything else?', 'In 2025 there were 5000 People / It took 20 minutes / Nothing', null],
  ['De cât timp?', 'Mai mult de 5 ani / 1-2 ani / Mai puțin de 1 an', null],
  ['Favourite author', 'Jane Novak / Stephen Tarn / Agatha Quill', null],
  ['Favourite teacher', 'Jane Novak / Stephen Tarn / Agatha Quill', 'Names'],
  ['Anything else?', 'No / I asked @quillshop twice', null],
  ['Q7', 'no / 20 12 34 80 / - / 20 45 11 02', 'Phone numbers'],
  ['Q7', '601234504 / 733410208', 'Phone numbers'],
  ['Source', 'Oslo – 85.222.120.208 / 東京都（120.62.232.61）', 'IP addresses'],
  ['Q17', 'ул. Ленина, д. 4, Казань / пр. Мира, 12, Москва', 'Where someone is'],
  ['पता', 'फ्लैट 4, नोएडा / मकान 7, जयपुर', 'Where someone is'],
  ['Hvornår er du født?', '1953-10-25 / 1988-11-21', 'Dates of birth'],
  ['Q7', 'no / 10 000 - 20 000 / 20 000 - 30 000 / 30 000 - 40 000', null],
  ['Anything else?', 'No / Call me: +49 170 1234567', 'Some answers hold phone numbers'],
  ['Anything else?', 'Yes, (555) 123-4567', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Au 07 44 63 76 03', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Al 347 1234567', 'Some answers hold phone numbers'],
  ['Anything else?', 'Oi: (11) 91234-5678', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Или 8-916-123-45-18', 'Some answers hold phone numbers'],
  ['Anything else?', '好 / 电话 138-1234-5642', 'Some answers hold phone numbers'],
  ['Q7', 'no / 06.12.34.56.22 / no / 06.11.20.31.43', 'Phone numbers'],
  ['Anything else?', 'No / Ring 20 12 34 16', 'Some answers hold phone numbers'],
  ['Income', '1000-1999 / 2000-2999 / 3000-4999', null],
  ['Order number', '4501400458 / 4577768520', null],
  ['Numer rezerwacji', '4501400458 / 4577768520', null],
  ['Numer kontaktowy', '501 400 458 / 577 768 520', 'Phone numbers'],
  ['Medlemsnummer', '4501400458 / 4577768520', 'Phone numbers'],
  ['G01Q09. Número do pedido', '2037-007164 / 2017-007842', null],
  ['Which number may we call about your order?', '347 555 1234 / 347 555 9876', 'Phone numbers'],
  ['Номер заказа', '8 916 123-45-18 / 0441234567', 'Phone numbers'],
  [
    'Anything else?',
    'Estou há 51 dias esperando a nota 10040127 / 4573019481 numaralı faturanın iadesi / 发票4573019481的退款 / It says EN 13432-2000 / All fine! 2024-2025 / Серийный номер 0168 7097 15 указан / The chair 4512345678 is broken / Das Paket 4512345678',
    null,
  ],
  ['Anything else?', 'No / Tel. 512 345 678', 'Some answers hold phone numbers'],
  ['Pastabos', 'Nieko / Viskas gerai. 8 5 262 0045', 'Some answers hold phone numbers'],
  ['备注', '没有 / 为什么不能用邮件收发票？ 139 1234 5642', 'Some answers hold phone numbers'],
  [
    'Anything else?',
    'No / +81 90-2059-6710までお電話ください。',
    'Some answers hold phone numbers',
  ],
  ['Anything else?', 'No / It was late. 347 12 34 558', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / 我的手机是13812345642，晚上', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Tel. 01712345678 0341223344', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Mijn vrouw heeft 6 12345678', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / My wife has 9123 4567, I don’t', 'Some answers hold phone numbers'],
  ['Q7', 'No / ☎ 41 981989985 GTIN 4006381333931', 'Some answers hold phone numbers'],
  ['Q7', 'No / Thanks for the order Anna 9123 4567', 'Some answers hold phone numbers'],
  ['Anything else?', 'Tel: 0171 2039801 1920x1080 / No', 'Some answers hold phone numbers'],
  ['Anything else?', 'La commande 6504173 est là. 100-200-300 / Non', null],
  ['Anything else?', 'No / Al 3471234567 dopo le 18', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Llámenme al 688 423 000', 'Some answers hold phone numbers'],
  ['Anything else?', 'No / Jeg træffes på 20123453', 'Some answers hold phone numbers'],
  ['Q7', 'No / Anna +420 627 994 227 3.000.000 12.000.000.000', 'Some answers hold phone numbers'],
  ['Q7', 'No / Anna 0170 1234567 12.05.2024', 'Some answers hold phone numbers'],
  ['Q7', 'No / Call me: 627 994 227 12.05.2024', 'Some answers hold phone numbers'],
  ['Q7', 'No / Anna 1,500,000 (206) 555-0134 10:30', 'Some answers hold phone numbers'],
  ['Q7', 'No / Mia moglie ha 333 4567891 e ne sa di più', 'Some answers hold phone numbers'],
  ['Q7', 'No / 我太太有 13912345678 她知道更多', 'Some answers hold phone numbers'],
  [
    'Q7',
    '01 02 03 04 05 06 07 08 09 / Open 08.30 12.30 13.30 17.30 18.30 / 01.02.2026 03.04.2026 05.06.2026 / Order 0123456789 12.05.2024 is late',
    null,
  ],
  ['Residenza', 'Via Roma 12 / Via Dante 45 / Corso Italia 7', 'Where someone is'],
  ['Κατοικία', 'Αθήνα / Πάτρα / Ερμού 45, Αθήνα / Βόλος / Χανιά', 'Where someone is'],
  [
    'Lieu de résidence',
    '12 rue de la Paix / 3 bis rue Pasteur / 45 avenue Foch',
    'Where someone is',
  ],
  ['居住地', '北京 / 朝阳区建国路88号 / 上海', 'Where someone is'],
  ['Où habitez-vous ?', 'Lyon 69 / Nantes 44 / Paris', null],
  ['Où habitez-vous ?', 'Grand-Rue 16 / Faubourg du Lac 45 / Lindenweg 3', 'Where someone is'],
  ['Residence', 'Praha 4, Smíchov / Praha 10 / Brno / Paris 15e / 20121 Milano', null],
  ['Wohnort', 'Berlin seit 1995 / Ulm, 30 km von Bonn / Lyon (69)', null],
  [
    'Q7',
    'Too slow / I like it / More, please / Fine / All good / 0441234567',
    'Some answers hold phone numbers',
  ],
  [
    'Anything else?',
    'Open 10.30 - 18.30 / 10 000 - 20 000 a year / Order 4029384756 is late / Sizes 100 120 140 160 / In 2023 2024 / Seats 12 13 14 15 / Ticket-Nr. 5839201748 / 02.03.-05.03.2024 / i 2023 1200 kr',
    null,
  ],
  [
    'Anything else?',
    'Since 01.02.2026 10:15 / Order 2026-03-02-0012 / It cost 350 120 500 € / All 1 200 300 400 of them / 12 500 000. / 45000000 / It takes 0.123456789 s / 0123456789abc',
    null,
  ],
])('names and numbers under %s: %s', (header, text, reason) => {
  // Only a slash with a space on both sides parts two cells, so `2019-2023 / 2020/2021` is two
  // periods, not three. In the long `null` rows each cell is a near miss of its own, such as an
  // order number, a price or opening hours, and a single one that is taken for a phone number
  // fails the whole row.
  expect(guessColumn(header, header, text.split(' / ')).piiReason).toBe(reason)
})

// One row holds many headers with the same expected reason, and each is tested as a column of its
// own. The `null` row guards the other side with words that look alike: `Automóvil` contains the
// Spanish word for a mobile phone, and a company's or a product's name is not a person's. When a
// language is added, it needs entries on both sides.
test.each([
  ['Names', 'Nombre y apellidos / Apellidos / Nome e cognome / Sobrenome / Voornaam / Achternaam'],
  ['Names', '¿Cuál es su nombre? / Come si chiama? / Qual é o seu nome? / Wat is je voornaam?'],
  [
    'Names',
    'Förnamn / Etternavn / Koko nimi / Imię i nazwisko / Příjmení (nepovinné) / Teljes név',
  ],
  [
    'Names',
    'Prenume / Adınız Soyadınız / Ονοματεπώνυμο / Ф.И.О. / Ім’я / お名前（任意） / 您的姓名 / 성함 / الاسم',
  ],
  [
    'Names',
    'Yhteyshenkilö / Contatto / 連絡先 / Συμμετέχων / 联系人 / 怎么称呼您？ / 어떻게 불러 드릴까요? / Họ và tên',
  ],
  [
    'Names',
    'שם פרטי / Nama depan / Ime i prezime / Име / Vardas, pavardė / 姓氏 / Nume de familie / איך קוראים לך?',
  ],
  ['Phone numbers', 'WhatsApp / Komórka / Сотовый / 휴대폰'],
  ['Names', 'Vad heter du? / Jak się nazywasz? / Как вас зовут? / お名前を教えてください。'],
  [
    'Phone numbers',
    'Teléfono / Telefono / Número de móvil / Cellulare / Telemóvel / Telefoonnummer',
  ],
  ['Phone numbers', 'Handynummer / Téléphone / ¿Cuál es su número de teléfono?'],
  ['Where someone is', 'Dirección / Direccion / Calle y número / Indirizzo / Endereço / Woonadres'],
  ['Where someone is', 'Straße / Adresse / Código postal / Codice postale / Straat en huisnummer'],
  ['Where someone is', 'Adresa / Osoite / Διεύθυνση / Адрес / العنوان / 주소 / 住所'],
  ['Where someone is', 'G01Q07. PSČ / Katuosoite / Домашня адреса / Alamat rumah / 상세 주소'],
  ['Dates of birth', 'Fecha de nacimiento / Data di nascita / Data de nascimento / Geboortedatum'],
  [
    'Where someone is',
    'Postnummer / Kod pocztowy / PSČ / Ulice a číslo / Почтовый индекс / 郵便番号',
  ],
  ['Dates of birth', 'Födelsedatum / Data urodzenia / Doğum tarihi / Дата рождения / 生年月日'],
  ['Email addresses', 'E-postadress / Адрес электронной почты / メールアドレス'],
  ['An ID that leads back to the person', 'Personnummer / PESEL / T.C. Kimlik No / マイナンバー'],
  ['Dates of birth', 'Geburtsdatum / Date de naissance / Wanneer ben je geboren?'],
  ['Email addresses', 'Correo electrónico / Indirizzo e-mail / E-mailadres / Endereço de e-mail'],
  ['IP addresses', 'Dirección IP / IP-adres / Indirizzo IP / Endereço IP'],
  [
    null,
    'Were you called back? / ¿Vive con sus padres? / Automóvil / Nombre de la empresa / Naam van het bedrijf / Ad / Nazwa firmy / Название продукта',
  ],
])('%s are asked for in each language: %s', (reason, headers) => {
  // The header is written into both the actual and the expected text, so that a failure tells
  // which of the row's many headers broke. A reason of `null` becomes the word `null` on both
  // sides and still compares.
  for (const header of headers.split(' / '))
    expect(`${header} ${guessColumn(header, header, ['a', 'b 12345']).piiReason}`).toBe(
      `${header} ${reason}`,
    )
})

/**
 * Forty different numbers, as text because cells are text. None repeats, so 40 distinct answers
 * among 40 can't pass for a choice. Written twice they do: 40 distinct among 80 just meets the
 * limit of half, which is how the row on finding an insurance number uses them.
 */
const NUMBERS = Array.from({ length: 40 }, (_, n) => String(n + 1))
/**
 * The spaces stay in, because people write an IBAN in groups of four. The table also has one in
 * lower case without any spaces, and both must be found.
 */
const DE_IBAN = 'DE89 3704 0044 0532 0130 00'

// The cells matter as much as the headers here, so each row brings its own. Word order decides
// between `Employee number`, which leads to a person, and `Number of employees`, which counts
// them. The last row has the shape of bank account numbers, but `GB29 NWBK 6016 1331 9268 18`
// fails the mod-97 check that an IBAN must pass, so shape alone must not be enough.
test.each([
  [
    'An ID that leads back to the person',
    'IBAN / Passport number / Insurance No. / Employee number / Student ID / Staff_ID / Account number / What is your customer number? / Social security number / Personalnummer / Matrikel-Nr. / Numéro de passeport / Número de empleado / Codice fiscale / Paspoortnummer',
    NUMBERS,
  ],
  [
    'Dates of birth',
    'Born / Geb.-Datum / Geboren am / Anniversaire / Né(e) le / Cumpleaños / Compleanno / Aniversário / Verjaardag',
    ['12/03/1990', '1/4/1985'],
  ],
  [
    null,
    'Number of employees / Número de empleados / Passport to success: helpful? / Company number',
    NUMBERS,
  ],
  ['Where someone is', 'Q15: CEP / 3. CAP', ['39798', '80293']],
  ['Where someone is', 'GPS / Lat', ['46.94809', '46.75799']],
  [null, 'How easy was it to find your insurance number?', [...NUMBERS, ...NUMBERS]],
  [null, 'What do you give for a birthday?', ['A card', 'Flowers']],
  ['Some answers hold bank account numbers', 'Q3', ['Nothing', `Back to ${DE_IBAN}, please`]],
  ['Some answers hold bank account numbers', 'Q3', ['ch9300762011623852957']],
  [null, 'Q3', ['GB29 NWBK 6016 1331 9268 18', 'AB12 3456 7890 1234']],
])('%s: %s', (reason, headers, cells) => {
  // Comparing pairs instead of bare reasons puts the header into the message of a failed test. All
  // headers of a row share one list of cells.
  for (const header of headers.split(' / '))
    expect([header, guessColumn(header, header, cells).piiReason]).toEqual([header, reason])
})

// `piiOf` on its own must not call a column private for holding what look like names. In
// `reasonOf` that is the work of `namesIn`, which runs after it, and so the `Q7` row with `Ana
// Silva` above does get `Names`. Moving the name search into `piiOf` would break this test.
test('the Workspace’s check leaves names to the researcher', () => {
  expect(piiOf('', ['Ana Silva', 'Ben Ito'])).toBeNull()
})

test('one very long answer doesn’t hold up the search for email addresses', async () => {
  // Three near misses, each half a million characters long: an `@` followed by nothing but dots,
  // no `@` at all, and an `@` with nothing after it. A pattern that starts afresh at each letter
  // and runs to the end would take about 125 billion steps on one of them.
  const long = [`a@${'.'.repeat(500_000)} `, 'x'.repeat(500_000), `${'x'.repeat(500_000)}@`]
  // The inner `expect` makes sure that the quick result is also the right one: none of the three
  // holds an address.
  expect(await cpuTime(() => expect(piiOf('Q1', long)).toBeNull())).toBeLessThan(LONG_MS)
})

// Short answers such as `Oslo / Bergen / Tromsø` could be people or places, so under `Where?` the
// researcher is asked. Under `Your city` the header settles it. Under `Address` the column is
// already private, and `peopleIn` returns its reason before it gets to `mayNamePeople`. Cells
// written as surname, comma, first name are asked about even under `Firma`, since `mayNamePeople`
// lets listed names through where a header asks for no name.
test.each([
  ['谁', '王伟 / 张敏 / 李娜 / 刘洋', true],
  ['担当', '佐藤 健 / 鈴木 花子 / 高橋 誠', true],
  ['Ki?', 'Zsombor / Csenge / Hanga / Bende', true],
  ['من؟', 'سهيلان / برهوم / زغلول', true],
  ['Where?', 'Oslo / Bergen / Tromsø', true], // looks the same
  ['W jakim mieście Pani mieszka?', 'Łódź / Kielce / Opole', false],
  ['Your city', 'Oslo / Bergen / Tromsø', false], // says so itself
  ['Address', 'Oslo / Bergen / Tromsø', false], // private by itself
  ['Audiolibros', 'Sí', false],
  ['Browser', 'Firefox / Safari / Firefox / Safari / Firefox', false],
  ['Why?', 'too slow / because it asks twice / prices', false],
  ['Why?', 'Because it asks me twice each time / It is far too slow for us here', false],
  ['Liked most', 'Easy to use / The price / Fast delivery / Support', false],
  ['年齢', '31 / 45 / 28', false],
  ['TN', 'Бергер, Гюзель / Чехов, Лука / Жук, Гюзель / Чехов, Фрол / Жук, Клим', true],
  ['TN', 'quill.bakker / tarn.visser / vesper.smit', true],
  ['Q7', 'quill bakker / tarn visser / vesper smit / velo dekker / oakly mol', true],
  ['Why?', 'too slow / more photos / fewer steps / faster search / bigger letters', false],
  ['س7', 'حداد, سهيلان / منصور, برهوم / عبسي, زغلول / صلحي, دعدوش / درويش, نوفلان', true],
  ['Firma', 'Rossi, Quirico / Lodi, Ubalda / Rossi, Vesprino / Neri, Ugo / Lodi, Nives', true],
  ['Telegram', 'noor_b / sem87 / runner.fenna', true],
  ['Q16', 'no / - / chloe768 / no', true],
  ['Code', 'user12 / user14 / user17 / user21 / user32', false],
  ['Welche Marke kennen Sie?', 'Velora / Kestrel Foods / Oakline', false],
  ['Wer hilft Ihnen im Beruf?', 'Quill / Oona / Tarn', true],
  ['¿A qué se dedica?', 'Electricista / Jubilada / Estudiante', false],
  ['その他（具体的に）', '音声メモ / 日記帳', false],
  ['Q7', '价格 / 停车 / 咖啡好喝 / 很好', false],
  ['何が好きですか？', '値段 / 駐車場 / 親切', false],
  ['v_35', 'ทางเข้าใช้รถเข็นลำบากมาก / อยากให้เปิดนานขึ้น', false],
  ['Was gefällt Ihnen?', 'Preis / Lage / Sauberkeit', false],
  ['Kommentar', 'Preis / Lage / Sauberkeit', false],
  ['Naam van de dienst', 'Nachtbus / Burenhulp / Blinkend Schoon', false],
  ['Nazwa usługi', 'Bibliobus / Zielone Ogrody / Czysto', false],
])(
  'whether answers under %s name people is asked where nobody can know: %s',
  (header, text, isAsked) => {
    // `false` stands for anything but `names`: no hint at all, or the hint `phones`.
    expect(guessColumn(header, header, text.split(' / ')).mayHold === 'names').toBe(isAsked)
  },
)

// These numbers could be a phone or a product, and the words around them decide whether it is
// worth asking. `Mia, 691 2345` has a name beside it and is asked about, while `Modell Nr. 4027
// 5833` says what it numbers and is left alone. None of the rows makes the column private.
test.each([
  ['La sedia 402 758 331 è rotta', 'phones'],
  ['Trams 14 18 23 41 are late', 'phones'],
  ['Mia, 691 2345', 'phones'],
  ['Ask Anna Berg 691 2345', 'phones'],
  ['The product 40275833 has no screws', undefined],
  ['Modell Nr. 4027 5833 wackelt', undefined],
  ['All good! EN 13432-2000', undefined],
  ['The chair was 1 200 300 late', undefined],
])('whether “%s” has a phone number is asked where only its reader knows', (answer, mayHold) => {
  // The other two cells hold no digits, so whatever is found comes from the answer in the middle.
  const guess = guessColumn('Anything else?', 'Anything else?', ['No', answer, 'Too cold'])
  // Where no hint is expected, the spread of `undefined` adds nothing and only `pii` is compared.
  // Where one is, `telling` must be the whole answer, since each of those rows is a single
  // sentence.
  expect(guess).toMatchObject({ pii: false, ...(mayHold && { mayHold, telling: answer }) })
  // Needed beside the match above, because `toMatchObject` ignores fields it wasn't given: an
  // unwanted `phones` would pass there and fails only here.
  expect(guess.mayHold).toBe(mayHold)
})

test('a column that one answer makes private shows its sentence', () => {
  const answers = ['No', 'It was 3 weeks late. Call me on 9123 4567! Thanks', 'Fine']
  // Only the sentence with the number is shown, with its exclamation mark but without the one
  // before it or the `Thanks` after it.
  expect(guessColumn('Q7', 'Anything else?', answers)).toMatchObject({
    piiReason: 'Some answers hold phone numbers',
    telling: 'Call me on 9123 4567!',
  })
  // Nine times 29 characters without a full stop makes 261 on each side of the number, so cutting
  // at sentence ends would show all 544 characters.
  const onAndOn = 'and I waited and nobody came '.repeat(9)
  const { telling } = guessColumn('Q7', 'Q7', ['No', `${onAndOn}the chair 402 758 331 ${onAndOn}`])
  // The excerpt has to keep words from both sides of the number, because they are what lets a
  // reader judge whether it is a phone.
  expect(telling).toContain('nobody came the chair 402 758 331 and')
  expect(telling!.length).toBeLessThan(130)
})
