import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../../test/cpu-time'
import { piiOf } from '../private/personal-data'
import { answerOptions, guessesOf, guessVariable, labelled } from './guess-columns'

/** `5 of 10 a@b.org` are five such answers and five others. */
const answers = (text: string): string[] => {
  const [, some, all, answer] = /^(\d+) of (\d+) (.*)$/s.exec(text) ?? []
  if (!answer) return text.split(' / ')
  return Array.from({ length: Number(all) }, (_, n) => (n < Number(some) ? answer : `other ${n}`))
}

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
  expect(piiOf(header, answers(text).filter(Boolean))).toBe(reason)
})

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
  expect(guessVariable('Q12', question, ['a', 'b']).piiReason).toBe(reason)
})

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
  expect(guessVariable(header, header, text.split(' / ')).piiReason).toBe(reason)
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
  expect(guessVariable(header, header, text.split(' / ')).piiReason).toBe(reason)
})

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
  for (const header of headers.split(' / '))
    expect(`${header} ${guessVariable(header, header, ['a', 'b 12345']).piiReason}`).toBe(
      `${header} ${reason}`,
    )
})

const NUMBERS = Array.from({ length: 40 }, (_, n) => String(n + 1))
const DE_IBAN = 'DE89 3704 0044 0532 0130 00'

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
  for (const header of headers.split(' / '))
    expect([header, guessVariable(header, header, cells).piiReason]).toEqual([header, reason])
})

test('the Workspace’s check leaves names to the researcher', () => {
  expect(piiOf('', ['Ana Silva', 'Ben Ito'])).toBeNull()
})

test.each<[income: string, other: string, hasSemicolons: boolean, sign: string, unsure?: string]>([
  ['9.150 / 957 / 12.400', 'a', true, ',', '9.150'],
  ['9.150 / 957 / 12.400', '3,5', false, ',', '9.150'],
  ['9.150 / 957 / 12.400', '3.5', false, '.', '9.150'],
  ['9.150 / 0.512', 'a', true, '.'],
  ['9.150 / 12.5', 'a', true, '.'],
  ['1.234.567 / 9.150', 'a', false, ','],
  ['3,125 / 2,250', 'a', true, ',', '3,125'],
  ['12,400 / 957', 'a', false, '.', '12,400'],
  ['12,400 / 957', '3.5', false, '.'],
  ['24.000 / 300 / 60.500 / 9.000', '3.5', false, ',', '24.000'],
  ['2.500 / 3.000 / 1.500', '3.5', false, '.', '2.500'],
  ['33.000 € / 600 €', '3.5', false, ','],
  ['1440 / 4.440 € / 5760 / 950 / 3120', '3.5', false, ',', '4.440'],
])('numbers written %s beside %s', (income, other, hasSemicolons, sign, unsure) => {
  const rows = income.split(' / ').map((answer) => [answer, other])
  const [guess] = guessesOf({ columns: ['Pay', 'X'], questions: [], rows, hasSemicolons })
  expect(guess).toMatchObject({ type: 'numeric', decimals: { sign } })
  expect(guess?.decimals?.unsure).toBe(unsure)
})

test.each([
  '1 - Poor / 2 - Fair / 5 - Excellent',
  'Under 18 / 18–24 / 25-34 years / 65+',
  '★☆☆ / ★★☆ / ★★★',
  'Unter 18 / 18 bis 24 / 65 und älter',
  'מתחת לגיל 18 / 18-29 / 65 ומעלה',
  'น้อยกว่า 1 ปี / 1-2 ปี / มากกว่า 10 ปี',
  '10,000 से कम / 10,000 - 25,000 / 25,001 - 50,000 / 50,000 से अधिक',
  '2 minggu / Kurang dari 1 tahun / 1-5 tahun',
  'Petit 18 / 18–24 / 65 ha koroa', // whatever these words say
  'Never / Up to 2 times / 3–5 times / More than 5 times',
  'Less than 6 months / 6–12 months / 1–2 years / 3 years or more',
  'Less than $10,000 / $10,000 - $49,999 / $50,000+',
  'ponizej_400_000 / 400_000_799_999 / 800_000_1_199_999',
  "Moins d'une heure / 1 à 2 heures / Plus de 2 heures",
  'Weniger als ein Jahr / 1–3 Jahre / Länger als 3 Jahre',
  '0 - Not at all likely / 1 / 9 / 10 - Extremely likely',
  'Stimme eher nicht zu / Teils, teils / Stimme voll und ganz zu',
  'Pas du tout satisfaite / Plutôt satisfait(e) / Très satisfait',
])('options stand in their order: %s', (text) => {
  const options = text.split(' / ')
  expect(answerOptions('single', [...options].reverse(), null)).toEqual(options)
  expect(answerOptions('single', ['N/A', 'Zoo', ...options], null)?.[0]).toBe('Zoo')
})

test('one very long answer doesn’t hold up the search for email addresses', async () => {
  const long = [`a@${'.'.repeat(500_000)} `, 'x'.repeat(500_000), `${'x'.repeat(500_000)}@`]
  expect(await cpuTime(() => expect(piiOf('Q1', long)).toBeNull())).toBeLessThan(LONG_MS)
})

const many = (count: number, answer: (n: number) => unknown) =>
  Array.from({ length: count }, (_, n) => answer(n)).join(' / ')

test.each([
  ['Duration (in seconds)', '1 / 2', 'metadata', ''],
  ['seed. Zufallsstartwert', '1203948576 / 2039485761', 'metadata', ''],
  ['Participant ID', 'a / b', 'id', ''],
  ['Participant ID', 'a / a', 'single', 'a'],
  ['How?', 'Mail; / Mail;Chat;', 'multiple', 'Mail Chat'],
  ['How?', 'Mail;Fax / Chat / Mail;Chat / Chat;Fax;Mail', 'multiple', 'Mail Fax Chat'],
  [
    'How?',
    'Yes, soon / Yes, later / No / Yes, soon / Yes, later',
    'single',
    'Yes, soon Yes, later No',
  ],
  ['When?', '2026-01-02 / 31.12.23 10:15', 'date', ''],
  ['When?', '24-11-2025 / 2026. 1. 31. / 2026.01.31 / 2026年1月31日', 'date', ''],
  ['When?', '1. 3. 2026 / 24. 12. 2025 10:15', 'date', ''],
  [
    'When?',
    'Fri Jul 12 2026 22:00:00 GMT+0100 (CET) / Wed, 13 May 2026 / 4th March 2026',
    'date',
    '',
  ],
  [
    'When?',
    '20260312 / 06-01-26 / 26. 3. 21. AM 12:05 / Montag, 5. August 2026 / 1er mars 2026',
    'date',
    '',
  ],
  ['When?', '2026. 3. 4. 오후 1:20:30 / 2026/3/4 下午1:20 / 4/3/2026 1:20 μ.μ.', 'date', ''],
  [
    'When?',
    '24.04.2026 r. / 5 мая 2026 г. / 7 de enero de 2026 / 5 мая 2026 / 15. marraskuuta 2026 / 9 Ağustos 2026',
    'date',
    '',
  ],
  ['When?', '01-Jan-2026 / 1. März 2026 / December 24, 2025', 'date', ''],
  ['When?', '03/04/2026 - 08:14', 'date', ''],
  ['Spent', '$1,148.50 / $20', 'numeric', ''],
  ['Spent', '92000:- / 50:-', 'numeric', ''],
  ['Spent', 'NT$520 / $80 / 71元', 'numeric', ''],
  ['Time', '45 min / 5 min. / 12', 'numeric', ''],
  ['Time', '45 min / 2 hours', 'single', '45 min 2 hours'],
  ['Age', '58 שנים / 41 שנים / 38 / 45', 'numeric', ''],
  ['Time', '35 นาที / 12 / 20 / 45', 'numeric', ''],
  ['Paid', 'Rp. 260000 / 30000 rupiah / 410000', 'numeric', ''],
  ['Since', '2 years / 1 year / 2 years / 1 year', 'single', '1 year 2 years'],
  ['Share', '5% / 10 %', 'numeric', ''],
  ['Spent', '$5 / €5', 'single', '$5 €5'],
  ['Satisfaction', '5 / 1 / -99 / 3', 'ordinal', '1 2 3 4 5'],
  ['How many times', '5 / 1 / 3', 'numeric', ''],
  ['How satisfied are you with the price?', '5 / 1 / 3', 'ordinal', '1 2 3 4 5'],
  ['Q1 - How many of them are satisfied?', '5 / 1 / 3', 'numeric', ''],
  ['Q1', many(12, (n) => n + 41), 'id', ''],
  ['Q1', many(5, (n) => n + 1), 'id', ''],
  ['Participant', many(5, (n) => `P0${n + 1}`), 'id', ''],
  ['Nr.', '7 / 3 / 5', 'id', ''],
  ['Q1', ' / Longer opening hours /  / It is too cold / ', 'text', ''],
  [
    'Q1',
    'Longer opening hours / Nothing / It is too cold / All fine, thanks / More books for children / Please answer your phone',
    'text',
    '',
  ],
  ['Score', many(13, (n) => n), 'numeric', ''],
  ['Price', '3,5 / 2', 'numeric', ''],
  ['Hours', '35 / - / 12 / Not sure', 'numeric', ''],
  ['Which tools? - Not sure', 'Not sure / ', 'single', ''],
  ['Shop', '00123 / 00124', 'single', '00123 00124'],
  ['Salary', '50,000 / 1,200,000 / 900', 'numeric', ''],
  ['Salary', '2,85,343 / 50,000', 'numeric', ''],
  [
    'Q1',
    'Agree / Strongly agree / don’t mind / Neutral',
    'single',
    'Agree Strongly agree don’t mind Neutral',
  ],
  ['Q1', 'Agree /  strongly  AGREE / n/a / Neutral', 'ordinal', 'Neutral Agree strongly  AGREE'],
  ['Q1', 'Neutral / Neutral', 'single', 'Neutral'],
  ['Q1', 'Red;Blue / Blue / Red;Green / Green;Blue', 'multiple', 'Red Blue Green'],
  ['Q1', 'Red / Red;Blue / Green;Blue / Red', 'multiple', 'Red Blue Green'],
  ['Q1', many(40, (n) => `City ${n}`), 'text', ''],
  ['Q1', many(3, () => 'An answer of more than forty characters, at length'), 'text', ''],
  [
    'Q1',
    many(20, (n) => `Every day, at work and at home, ${n % 2 ? 'alone' : 'with others'}`),
    'single',
    'Every day, at work and at home, with others Every day, at work and at home, alone',
  ],
  ['Comments', `${many(500, () => 'No')} / ${many(200, (n) => `Page ${n} is slow`)}`, 'text', ''],
  ['Q1', ' / ', 'text', ''],
])('answers under %s: %s', (header, text, type, values) => {
  const cells = text.split(' / ')
  expect(guessVariable(header, header, cells).type).toBe(type)
  const separator = type === 'multiple' ? ';' : null
  expect((answerOptions(type as 'single', cells, separator) ?? []).join(' ')).toBe(values)
})

test.each([
  [
    'single',
    'Room number / What is your room number? / Zimmernummer / Zimmer-Nr. / Numéro de chambre / Número de habitación / Número do quarto / Numero di camera / Rumsnummer / Numer pokoju / Číslo pokoje / Oda numarası / Номер комнаты / Αριθμός δωματίου / 部屋番号 / 房间号 / 방 번호 / Room / Collector ID',
  ],
  [
    'numeric',
    'Number of rooms / Total number / Pick any number / Anzahl Zimmer / Nombre de chambres / Número de habitaciones / Numero di camere / Liczba pokoi / Oda sayısı / Сколько стоил номер в отеле? / Αριθμός δωματίων / 部屋の数',
  ],
])('below a header a number names something, or counts it: %s', (type, headers) => {
  for (const header of headers.split(' / '))
    expect([header, guessVariable(header, header, ['204', '204', '311']).type]).toEqual([
      header,
      type,
    ])
})

test.each([
  // A comma within an option, or a text
  ['Press, radio or TV / Press, radio or TV / A poster / A friend / A friend', 'single'],
  ['No, thanks / Nothing, thanks / Price, thanks / No / Nothing / Price / No, thanks', 'single'],
  [
    'Price, parking / Price / Parking, price / It says open, but the door was locked twice / Service, price / Price / Service',
    'single',
  ],
  // Several were chosen.
  ['Too far, No time / Too far / No time, Too dear / Too far, Too dear', 'multiple'],
  ['Email, phone / Phone / Email / Email, letter / Letter, phone', 'multiple'],
  ['Mail/Fax / Chat / Mail/Chat / Chat/Fax/Mail / Chat', 'multiple'],
  ['Bus/tram, Car / Car / Car, Bus/tram / Bus/tram / Bike, Car / Bike', 'multiple'],
  ['Yes/Oui / No/Non / Yes/Oui / No/Non / Maybe/Peut-être', 'single'],
  ['Mail;Visit / App / Web;App / Web;Fax / Web;with help / Visit / Visit / Visit', 'multiple'],
  ['Fine; thanks / Fine / Fine; bye / Fine / No;) / Fine / Fine / Fine', 'single'],
])('signs in few answers: %s', (text, type) => {
  expect(guessVariable('Q1', 'Q1', text.split(' / ')).type).toBe(type)
})

const THINGS = 'Tea / Rice / Pasta / Coffee / Soap / Milk / Eggs / Bread / Salt / Jam'

test.each([
  ['Tea, Rice / Pasta, Soap / Milk, Eggs / Bread, Salt / Coffee, Jam', 'multiple'],
  ['Tea, rice / Pasta, soap / Milk, eggs / Bread, salt / Coffee, jam', 'single'],
  ['Tea, Rice / Pasta, Soap / Milk, Eggs / Bread, Salt / Jam, Jam / Coffee', 'single'],
  ['Tea, Rice / Rice, Soap / Soap, Tea / Bread, Salt / Coffee, Jam / Milk, Eggs', 'single'],
])('whether a few chose several or typed what they name: %s', (several, type) => {
  const answers = `${THINGS} / ${several}`.split(' / ')
  const all = Array.from({ length: 75 }, (_, at) => answers[at % answers.length]!)
  expect(guessVariable('Bought', 'Bought', all).type).toBe(type)
})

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
    expect(guessVariable(header, header, text.split(' / ')).mayHold === 'names').toBe(isAsked)
  },
)

test.each([
  // What one column holds, its type, and what the researcher is told isn't counted.
  ['4,50 × 40 / 7 × 9 / 5,00 Euro, no more', 'numeric', '5,00 Euro, no more'],
  ['31 × 40 / 45 × 9 / -77 × 3 / -1', 'numeric', '-77'],
  ['31 × 40 / 45 × 9 / -77 × 3 / -5', 'numeric', undefined],
  ['1 × 20 / 2 × 9 / 5 × 9 / 99 × 3', 'ordinal', '99'],
  ['31 × 20 / 45 × 9 / 99 × 9 / 999 × 3', 'numeric', '999'],
  ['25000 × 20 / 61000 × 9 / 48000 × 9 / 999999 × 3', 'numeric', '999999'],
  ['31 × 20 / 45 × 9 / NaN × 8', 'numeric', 'NaN'],
  ['5 × 2 / 75 / 2 / 20 × 3 / 30 × 3 / 14 × 2 / 60 / it depends × 2', 'numeric', 'it depends'],
  ['31 × 20 / 45 × 9 / (跳过) × 8', 'numeric', '(跳过)'],
  ['3 × 40 / 5 × 9 / 4, maybe 5', 'ordinal', '4, maybe 5'],
  ['4,50 € × 40 / 7 € × 9 / 3 weeks', 'numeric', '3 weeks'],
  ['0 × 40 / 1 × 9 / 2 × 9 / test', 'ordinal', 'test'],
  ['0 × 40 / 1 × 9 / 2 × 9 / All of them × 2', 'single', undefined],
  // An option, though hardly anybody chose it.
  ['0 × 40 / 1 × 9 / 2 or more', 'single', undefined],
  ['101 × 40 / 102 × 9 / A103', 'single', undefined],
])('numbers with a few other answers: %s', (text, type, told) => {
  const cells = text.split(' / ').flatMap((each) => {
    const [answer = '', times = 1] = each.split(' × ')
    return Array<string>(Number(times)).fill(answer)
  })
  const rows = cells.map((cell) => [cell])
  const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
  expect([guess?.type, guess?.noPoints?.join(' ')]).toEqual([type, told])
})

test.each([
  ['# Personen', 'numeric'],
  ['#人', 'numeric'],
  ['# € im Monat', 'numeric'],
  ['# €/mo', 'numeric'],
  ['# / 99', 'numeric'],
  ['#x', 'numeric'],
  ['n. # min.', 'numeric'],
  ['ca. kr. #', 'numeric'],
  // As many thousands
  ['# k €', 'text'],
  ['#. Klasse', 'text'],
  ['40# Basel', 'text'],
])('whatever stands behind many different numbers is what they count: %s', (answer, type) => {
  const rows = Array.from({ length: 30 }, (_, n) => [answer.replace('#', `${n + 10}`)])
  const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
  expect(guess?.type).toBe(type)
})

test('grams and kilograms, or sums for a month and for a year, have no mean together', () => {
  for (const [one, other] of [
    ['# g', '# kg'],
    ['# €/month', '# €/year'],
  ] as const) {
    const rows = Array.from({ length: 40 }, (_, n) => [
      (n % 2 ? one : other).replace('#', `${n + 5}`),
    ])
    const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
    expect([one, guess?.type]).toEqual([one, 'text'])
  }
})

test('two words for times are one', () => {
  const rows = Array.from({ length: 40 }, (_, n) => [`${n + 5} ${n % 2 ? 'kez' : 'defa'}`])
  expect(guessesOf({ columns: ['X'], questions: [], rows })[0]?.type).toBe('numeric')
})

test('many remarks make no text of twenty different numbers', () => {
  const rows = Array.from({ length: 25 }, (_, n) => [n % 6 ? `${n}` : 'it depends'])
  const [guess] = guessesOf({ columns: ['X'], questions: [], rows })
  expect([guess?.type, guess?.noPoints?.length]).toEqual(['numeric', 1])
})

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
  const guess = guessVariable('Anything else?', 'Anything else?', ['No', answer, 'Too cold'])
  expect(guess).toMatchObject({ pii: false, ...(mayHold && { mayHold, telling: answer }) })
  expect(guess.mayHold).toBe(mayHold)
})

test('a column that one answer makes private shows its sentence', () => {
  const answers = ['No', 'It was 3 weeks late. Call me on 9123 4567! Thanks', 'Fine']
  expect(guessVariable('Q7', 'Anything else?', answers)).toMatchObject({
    piiReason: 'Some answers hold phone numbers',
    telling: 'Call me on 9123 4567!',
  })
  const onAndOn = 'and I waited and nobody came '.repeat(9)
  const { telling } = guessVariable('Q7', 'Q7', [
    'No',
    `${onAndOn}the chair 402 758 331 ${onAndOn}`,
  ])
  expect(telling).toContain('nobody came the chair 402 758 331 and')
  expect(telling!.length).toBeLessThan(130)
})

test('a guess shows what it rests on', () => {
  expect(guessVariable('Q1', 'Why?', [' a ', '', 'A', 'none', 'b', 'a', 'c'])).toEqual({
    header: 'Q1',
    question: 'Why?',
    type: 'single',
    pii: false,
    piiReason: null,
    samples: ['a', 'A', 'none'],
    distinct: 3,
    empty: 1,
  })
})

test('value labels from SPSS make a choice of numbers and come first', () => {
  const table = {
    columns: ['q1', 'email'],
    questions: [],
    rows: [['12', '40']],
    values: [['Yes', 'No'], ['Yes']],
  }
  expect(guessesOf(table).map(({ type, question }) => `${question} ${type}`)).toEqual([
    'q1 single',
    'email numeric',
  ])
  expect(labelled('single', ['Yes', 'No'], ['Maybe', 'No'])).toEqual(['Yes', 'No', 'Maybe'])
  expect(labelled('text', ['Yes'], null)).toBeNull()
})
