/*
 * Turns lists of words in many languages into patterns that recognise a question or column header
 * asking for something personal. A list passes through `plain` before it becomes a pattern, so the
 * tested text has to pass through it as well: `мобильный` is kept as `мобильныи`, and Korean
 * syllables are split into their letters. The patterns have no `i` flag, so text needs to be in
 * lower case too. Names and identity numbers use `wholeHeader`, because a short word such as `nip`
 * would otherwise be found inside `manipulation`. The other patterns use `anywhere`, and their
 * entries carry their own limits where they need them.
 */
import { listed } from './answers'

/** Letters that are no others with a mark, and how people write them without: `dia_chi` */
const WITHOUT_STROKE: Readonly<Record<string, string>> = { đ: 'd', ł: 'l', ø: 'o', ı: 'i' }

/** Without accents, which people leave out: `Teléfono`, `Telefono`. */
export const plain = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[đłøı]/g, (letter) => WITHOUT_STROKE[letter]!)

/** What may stand before such a word, and a remark behind it: `お名前（任意）`, `Imię *` */
const wholeHeader = (words: string): RegExp =>
  new RegExp(
    `(?:^|- |\\[|\\(|: |^q?\\d+\\w? )(?:${listed(plain(words)).join('|')})[\\s)\\]]*(?:[(（].*)?$`,
    'u',
  )

/**
 * Nothing around the words is checked, so `телефон` also matches `номер телефона`. An entry that
 * is too short or too common for that brings its own limit, which binds that alternative alone:
 * `^simu$` has to be the whole text, and `adress(?!\p{L})` matches `adress 2` but not `adresser`.
 * The `u` flag is what gives `\p{L}` its meaning as any letter. An empty alternative would match
 * every text, so a list must not yield one.
 */
const anywhere = (words: string): RegExp => new RegExp(listed(plain(words)).join('|'), 'u')

/**
 * How forms ask for what is personal in the languages that have no rules of their own: Swedish,
 * Danish, Norwegian, Finnish, Polish, Czech, Slovak, Hungarian, Romanian, Turkish, Greek, Russian,
 * Ukrainian, Japanese, Chinese, Korean, Vietnamese, Indonesian, Thai, Hindi,
 * Persian, Hebrew and Arabic, and the South Slavic and Baltic ones.
 */
export const FURTHER_WORDS = {
  emails: anywhere(
    'e-post, sähköposti, электронн(?:ая|ой|ый) (?:почт|адрес), эл почт, електронн(?:а|ої) пошт, ηλεκτρονικ(?:ο|ου) ταχυδρομ, ηλεκτρονική διεύθυνση, メールアドレス, 邮箱, 電子郵件, 电子邮件, 이메일, البريد الإلكتروني, דוא["״”]?ל, אימייל, ایمیل, อีเมล, ईमेल, имейл, електронна поща, דואר אלקטרוני, surel',
  ),
  names: wholeHeader(
    [
      '(?:ditt )?(?:fullständigt )?namn, förnamn, efternamn, för- och efternamn',
      '(?:dit |fulde |fuldt |fullt )?navn, navnet ditt, fornavn, efternavn, etternavn, for- og ef?te?rnavn',
      '(?:koko )?nimi, nimesi, etunimi, sukunimi, etu- ja sukunimi',
      '(?:twoje )?imi[eę](?: i nazwisko)?, imiona, nazwisko(?: i imi[eę])?',
      '(?:celé |křestní |vaše )?jméno(?: a příjmení)?, příjmení, (?:vaše )?meno(?: a priezvisko)?, priezvisko',
      '(?:teljes |kereszt|vezeték)?név, (?:az ön )?neve',
      'nume(?: (?:și |si )?prenume| complet)?, prenume, numele (?:dvs|dumneavoastra)',
      '(?:adı?(?:nız)? (?:ve |- ?)?)?soyad[ıi]?(?:n[ıi]z)?, ad[ıi]n[ıi]z, (?:isim )?soyisim, isim, isminiz',
      '(?:το )?όνομα(?: σας)?, επώνυμο, όνομα και επώνυμο, ονοματεπώνυμο',
      '(?:ваше )?имя(?: и фамилия)?, (?:ваша )?фамилия(?:,? имя.*| и имя)?, отчество, ф ?и ?о',
      "(?:ваше )?ім['’]я(?: та прізвище)?, прізвище(?: та ім['’]я)?, п ?і ?б",
      '(?:আপনার )?নাম, پورا نام, jina, სახელი, անուն, பெயர், vaše ime, teie nimi, jūsu vārds, jūsų vardas, naam en voornaam',
      'họ(?: và)?(?: tên)?, tên, tên của bạn',
      '[おご]?(?:名前|氏名|芳名), 姓, 名, 苗字, フリガナ, ふりがな',
      '(?:您的|你的)?(?:姓名|名字|称呼), (?:귀하의 )?(?:이름|성명|성함), 성',
      // Whoever takes part or is to be contacted
      'kontaktperson, deltag(?:are|er), yhteyshenkilö, osallistuja, osoba do kontaktu, uczestnik, kontaktní osoba, účastník, kapcsolattartó, résztvevő',
      'ilgili kişi, katılımcı, υπεύθυνος επικοινωνίας, συμμετέχων, контактное лицо, участник, referente, partecipante, persona de contacto, pessoa de contato, người liên hệ',
      'conta[ct]+o, recapito, yhteystieto, elérhetőség, iletişim, επικοινωνία, контакт, liên hệ, ご?連絡先, 联系方式, 연락처',
      'ご?担当者, 联系人, 담당자, جهة الاتصال',
      '(?:ال)?اسم(?:ك)?(?: (?:الكامل|الأول|العائلة))?',
      'nume de familie, 姓氏, (?:вашето )?име(?: и (?:фамилия|презиме))?, презиме',
      'ime(?: (?:i|in) (?:prezime|priimek))?, prezime, priimek, vardas(?:,? (?:ir )?pavardė)?, pavardė, v[āa]rds(?: (?:un )?uzvārds)?, uzvārds, (?:ees|perekonna)nimi, ees- ja perekonnanimi, cognoms?, nom i cognoms?',
      'nama(?: (?:lengkap|penuh|depan|belakang|panggilan|keluarga|anda))?, (?:ה?שם|שמך|שמכם)(?: (?:ה?מלא|ה?פרטי|ה?משפחה|שלך|שלכם|ושם משפחה|פרטי ושם משפחה))?',
      '(?:نام|اسم)(?: (?:و )?نام خانوادگی| خانوادگی| کوچک| کامل)?, (?:आपका )?(?:पूरा |पहला |अंतिम )?नाम, उपनाम, कुलनाम, ชื่อ(?:เล่น|จริง)?(?:[ -]?(?:และ)?นามสกุล)?, นามสกุล',
    ].join(', '),
  ),
  namesAsked: anywhere(
    [
      'vad heter du, hvad hedder du, hva heter du, mikä (?:on nimesi|sinun nimesi on)',
      'masz na imię, się (?:pani? )?nazywasz?, se jmenuje(?:te|š), sa vol[aá](?:te|š)',
      '(?:hogy|hogyan) hívj[aá]k, mi a neve, vă numiți, te cheamă, ad[ıi]n[ıi]z (?:soyad[ıi]n[ıi]z )?ne(?:dir)?(?!\\p{L})',
      // Schools and clinics ask for those of others.
      "child['’]?s name, name of (?:the |your )?(?:child|pupil|patient), (?:name|namen) (?:des|ihres) (?:kindes|schulers|patienten), nom de (?:l['’]|votre )(?:enfant|eleve)",
      'nombre del? (?:su )?(?:nin|hij|alumn), nome d(?:el|ella|o|a) (?:bambin|figli|alunn|alun|crianca), naam van (?:het|uw|je) kind, barnets (?:för|for)?na(?:mn|vn), lapsen nimi',
      'imi[eę] (?:i nazwisko )?(?:dziecka|ucznia), jméno (?:a příjmení )?(?:dítěte|žáka), gyermek neve, (?:çocuğun(?:uzun)?|öğrencinin) adı, имя (?:ребёнка|ученика), お子(?:さま|様|さん)の(?:お?名前|氏名), (?:孩子|学生)(?:的)?姓名',
      'ชื่ออะไร, नाम क्या, (?:نام|اسم) شما, nama anda, как вас зовут, как се казвате, як вас (?:звати|звуть), איך קוראים לך, מה שמך, siapa nama, kako se zovete, σας λένε, 名前を, 名前は, 氏名を, 叫什么, 성함이, 이름이 무엇, ما اسمك',
      '(?:как|як) к вам обращаться, 怎么称呼, 如何称呼, 何とお呼び, 어떻게 불러, size nasıl hitap, saamme kutsua, mogen (?:we|wij) (?:je|u) noemen, بماذا نناديك, bạn tên (?:là )?gì',
    ].join(', '),
  ),
  phones: anywhere(
    [
      'телефон, τηλεφων, puhelin, tālru[nņ], telefoninumb, numbril (?:saame|võime), เบอร์, ^電話, ^手機, (?<!\\p{L})telp, جوال, موبايل, (?:휴대|핸드)폰, numero de contac?to, numer kontakt, ტელეფონ, հեռախոս, فون, ফোন, தொலைபேசி, ^simu$, mobitel, natel, ^fone?$, ^tel (?:priv|mob|dom|nr|no), teléfon, 電話番号, 携帯番号, 手机号, 电话, 전화번호, هاتف, điện thoại, telepon, טלפון, تلفن, โทรศัพท์, फोन, no(?:mor)? hp, נייד, פלאפון',
      '^(?:whatsapp|viber|zalo|mobil|kännykkä|komórka|κινητό|мобильный|сотовый|sđt|di động|携帯|휴대폰|핸드폰|手机|الجوال|الموبايل|واتساب)$',
    ].join(', '),
  ),
  places: anywhere(
    [
      'postnummer, postnr, gatuadress, kod pocztowy, postinumero, irányítószám, posta kodu, ταχυδρομικ, поштовий індекс',
      'почтовый индекс, địa chỉ(?! e?-?mail), 郵便番号, 邮编, 邮政编码, 우편번호, 住所, 地址, الرمز البريدي, пощенски код, poštanski broj, mã bưu chính, mã bưu điện, kode ?pos, מיקוד, pašto kodas, pasta indekss',
      'ঠিকানা, پتہ, ^anwani, მისამართი, հասցե, முகவரி, poštna številka, postiindeks, ^(?:ulica|strada) (?:in|și) , lakcím, ^(?:adrese|adresas|aadress|naslov|adreça|bostadsadress|bopæl|cím|gade|ulica|utca|strada|psč|улица|οδός.*|ul(?:ice|ica) a číslo)$, adres zamieszkania, bydliště, διεύθυνση κατοικίας, utca\\W+házszám, adress(?!\\p{L}), ^adresa, adresi(?!\\p{L}), 住址',
      '^(?:psč|cap|индекс|індекс|τ ?κ) (?:a|e|и|і|και) ',
      '^ที่อยู่, ^(?:डाक का |घर का )?पता(?!\\p{L}), ^(?:آدرس|نشانی)(?!\\p{L}), (?<!\\p{L})адреса?(?!\\p{L}), osoite(?!\\p{L}), (?<!\\p{L})alamat(?!\\p{L}), 주소, כתובת, عنوان(?:ك| (?:ال)?(?:سكن|منزل|بريد))',
    ].join(', '),
  ),
  /** Where the answers tell nothing: whoever shares a house gives the same. */
  placesAsked: anywhere(
    'jūsu adrese, jūsų adresas, (?:teie|sinu) aadress, vaš naslov, (?:seva|teva) adreça, ที่อยู่ของคุณ, ที่อยู่(?:ปัจจุบัน|จัดส่ง|ตามบัตร), (?:आपका|घर का|डाक) पता, (?:آدرس|نشانی).*شما, ה?כתובת (?:שלך|שלכם|מגורים|למשלוח), ваш(?:ият)? адрес, ваш[уа] адрес[уа], adresin, عنوان (?:سكنك|منزلك|إقامتك), عنوانك, adresa (?:dvs|dumneavoastră|ta), διεύθυνσ[ηή] σας, (?:din|ditt) adress, adressen din, osoitteesi, osoitteenne, vaša adresa, alamat (?:anda|rumah|lengkap), địa chỉ (?:của bạn|nhà), ご住所, 您的(?:地址|住址), 귀하의 주소, vaša adresa, vaše adresa',
  ),
  numbers: wholeHeader(
    'personnummer, krankenkassennummer, (?:kfz-?)?kennzeichen, licen[cs]e plate, number plate, immatriculation, matrícula del coche, targa, kenteken, tablice rejestracyjne, гос ?номер, 车牌号?, fødselsnummer, cpr(?:-?(?:nummer|nr))?, henkilötunnus, pesel, nip, rodné číslo, cnp, t ?c ?kimlik(?: no| numarası)?, αμκα, αφμ, снилс, инн, マイナンバー, 身份证号码?, 주민등록번호',
  ),
  births: anywhere(
    'födelse, rojstva, rojstni, ^född$, ^data ur$, ^生日$, ^생일$, ^д ?р$, fødsel, urodzenia, narozen[ií], narodenia, doğum (?:tarihi|günü|yılı), születési, nașterii, syntymä(?:aika|päivä|vuosi), γέννησης, ngày sinh, năm sinh, рождения, народження, 生年月日, 誕生日, 出生(?:日期|年月|年份), 生まれた(?:年|日), 생년월일, 출생 ?(?:연도|년도|일), (?:태어난|생) ?(?:해|연도), ميلاد, раждане, рожден ден, (?:תאריך|שנת) ?ה?לידה, (?:tahun|tanggal|tgl) lahir, rođenja, rodenja, জন্ম, پیدائش, kuzaliwa, დაბადების, ծննդյան, gimimo, dzimšanas, sünni(?:aasta|aeg|kuupäev|päev), (?:วัน|ปี|เดือน)เกิด, เกิดวันที่, เกิดเมื่อ, जन्म, تولد, naixement, när (?:är du|är ni|föddes du)(?: född)?, (?:hvornår|når) (?:er du|blev du|ble du) født, milloin (?:olet |olette )?(?:syntyn|synnyi), mikor szület, (?:kdy|kedy) (?:jste|ste) se (?:narod|narodil)|kedy ste sa narodil, (?:kada|kdaj) ste ro[đj]en, кад(?:а)? сте рођен, kada? gimė, kad esat dzimis, millal .*sünd, quan (?:va|vau) néixer, sinh ngày nào, kiedy .*urodził, când (?:v-ați|te-ai) născut, ne zaman doğdu, πότε γεννηθ, когда (?:вы|ты) родил, коли (?:ви|ти) народи, кога сте роден, いつ生まれ, 何年生まれ, (?:什么时候|哪年|何时)出生, 언제 태어, متى ولدت, מתי נולדת, kapan .*lahir, به دنیا آمد',
  ),
}

/** What nearly every survey asks besides, and answers with a capital. */
export const FURTHER_FACTS =
  'ort, bostadsort, yrke, företag, by, erhverv, virksomhed, bedrift, kaupunki, kotikunta, ammatti, miasto, miejscowość, kraj, zawód, stanowisko, firma, branża, płeć, město, obec, země, povolání, pohlaví, mesto, krajina, város, ország, foglalkozás, cég, oraș, țară, profesie, ocupație, şehir, il, ilçe, ülke, meslek, şirket, cinsiyet, πόλη, χώρα, επάγγελμα, εταιρεία, φύλο, город, страна, профессия, должность, компания, пол, місто, країна, професія, 市区町村, 都道府県, 国, 職業, 会社, 城市, 国家, 职业, 公司, 도시, 직업, 회사, المدينة, المهنة, град, държава, марка, עיר, מדינה, מקצוע, תפקיד, חברה, kota, negara, pekerjaan, perusahaan, grad, zanimanje, miestas, pilsēta, linn, amet'
