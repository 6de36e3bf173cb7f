import { headerKey, listed, withoutNumbering } from './answers'
import { inLatin } from './other-letters'
import { FURTHER_FACTS, FURTHER_WORDS, plain } from './personal-words'

interface HeaderRule {
  reason: string
  contains?: readonly string[]
  /** What it names is written with digits or signs, so that plain words are none of it. */
  hasSigns?: true
  /** Nobody answers it with a point of a scale: a `Location` may be rated. */
  isNeverRated?: true
  /** And is longer than a point of a scale: `Rate these [Phone support]` has none of it. */
  isLong?: true
  /** Or an @, in every language. */
  hasDigits?: true
  /** `Birth weight` is none. */
  isDate?: true
  begins?: string
  /** The whole header, written without blanks: `Last name`, `lastname`. */
  is?: readonly string[]
  /** Whole words, where others hold them too: "calle" is in "called". */
  words?: RegExp
  /** In a question too, unless people chose or wrote words: "How easy was your passport number to find?" */
  numbers?: RegExp
  /** The same as `contains` and `is` in further languages. */
  further?: RegExp
  /** The same as the next in further languages. */
  furtherAsked?: RegExp
  /** Within a question that asks for it. Merely naming a phone or an address isn't enough there. */
  asked?: RegExp
}

export const EMAILS = 'Email addresses'
export const PHONES = 'Phone numbers'
export const IPS = 'IP addresses'
export const NAMES = 'Names'
export const LINK_COLUMNS = 'Profiles and links'
export const WHEREABOUTS = 'Where someone is'
export const PERSONAL_IDS = 'An ID that leads back to the person'

const NAME_ASKED = new RegExp(
  [
    String.raw`\b(?:your|ihr|dein|full|first|last|family|given|participant|respondent|contact) names?\b`,
    String.raw`\b(?:fore|sur|vor|nach|familien)name|\b(?:ihren|deinen) namen\b|^name ?\d+$`,
    String.raw`\b(?:votre|ton) (?:pre)?nom\b|\b(?:su|tu) nombre\b`,
    // `Name (optional)`, `Contact details - Name`, `Contact [Name]`, `Q12 (Name)`
    String.raw`(?:^|- |\[|\(|: |^q?\d+\w? )(?:name|prenom|nom)\W*(?:\(.*)?$`,
    String.raw`\b(?:what|how) \w+ we (?:call|address) you\b|\bare you called\b`,
    String.raw`\bwie hei(?:ß|ss)(?:en sie|t du)\b|\bwir (?:sie|dich) (?:nennen|ansprechen)`,
    String.raw`\bvous appel|\bt['’]appel|\bse llama\b|\bte llamas\b`,
    String.raw`\b(?:tuo|suo|seu|teu) (?:nome|cognome|sobrenome|apelido)\b|\b(?:ti chiami|si chiama|se chama|te chamas)\b`,
    String.raw`\b(?:su|tu|sus|tus) (?:nombre|apellido)s?\b|\b(?:je|jouw|uw) (?:volledige )?(?:voor|achter)?naam\b|\bhoe heet (?:je|u)\b`,
    String.raw`(?:^|- |\[|\(|: )(?:nombre|apellidos?|nome|cognome|sobrenome|(?:voor|achter)?naam)\W*(?:\(.*)?$`,
    FURTHER_WORDS.namesAsked.source,
  ].join('|'),
)

/** `Name of participant`, `Zuname`, `Nom, prénom`, and the Turkish `Adı` */
const NAME =
  /(?<!\p{L})(?:(?:user|nick|sur|fore|vor|nach|zu|ruf|familien|kontakt|spitz|teilnehmer|benutzer|nutzer)?names?|(?:pre)?noms?|pseudo(?:nyme?)?|nombres?|apellidos?|(?:cog)?nome|sobrenome|(?:voor|achter|roep|gebruikers)?naam)(?!\p{L})|^adı$/u

/** As they stand in `Company name` and `Nom du produit`, without accents; a "service user" is a person. */
const THINGS = [
  'gottesdienst|kindergarten|\\bkita\\b|vereins?\\b|\\bclub\\b|\\bkurs(?:es)?\\b|\\bcurso\\b|\\bcorso\\b|\\bcours\\b',
  'compan|business|organi[sz]ation|employer|product|brand|\\bapps?\\b|tool|software|feature|\\bfile|\\bteam|project|school',
  'universit|\\bcity|town|street|countr|domain|website|shop|store|event|course|firm|unternehmen|produkt|marke|projekt|schule',
  'stadt|funktion|entreprise|societe|produit|marque|projet|ecole|ville|empresa|producto|marca|escuela|ciudad|azienda|prodotto',
  'scuola|citta|produto|escola|cidade|bedrijf|organisatie|merk',
  '\\bservices?\\b(?! users?)|\\bdienst(?:e?s)?\\b|servizio|servicio|servico|hotel|restaurant|museum|medikament|medication',
].join('|')

/** `Name three tools` too */
const NAME_OF_A_THING = new RegExp(
  `${THINGS}|\\bname (?:an?|any|the|this|your|it|one|two|three|some|\\d)\\b`,
)

/** `Name of the service`, `Naam van de dienst`: it asks for nothing else. */
const NAMES_ONLY_A_THING = new RegExp(
  [
    `^(?:name|nom|nombre|nome|naam)n? (?:(?:of|van|d[eiou]|d[eo]l|della?|de[rs]|da) |d(?:ell)?['’])?`,
    `(?:(?:the|this|your|la|votre|su|tu|de|het|uw|je|ihre[rs]|deine[rs]) |l['’])?(?:${THINGS})\\p{L}*$`,
    // These languages have another word for what people are called.
    '|^(?:nazwa|nazev|nazov|название|назва) (?!uzytkown|uzivatel|пользоват|користув)\\p{L}+$|(?<!用户|用戶)名[称稱]$',
  ].join(''),
  'u',
)

/** `Oona` is a product there. */
export const asksNameOfThing = (header: string): boolean =>
  NAMES_ONLY_A_THING.test(plain(headerKey(withoutNumbering(header))))

/** Whether it may ask for people's names, which its answers must show. */
export function mayAskName(text: string): boolean {
  const key = plain(headerKey(text))
  return NAME.test(key) && !NAME_OF_A_THING.test(key)
}

const named = (words: string): readonly string[] => listed(plain(words))

/** What nearly every survey asks besides. Its answers look like names: `Paris`, `Nurse`, `Female`. */
const ABOUT_SOMEBODY: ReadonlySet<string> = new Set([
  ...named(
    'city, town, country, region, state, nationality, language, company, organisation, organization, employer, department, industry, sector, job, job title, occupation, profession, position, role, gender, sex, education, degree, product, brand, plan, month, weekday',
  ),
  ...named(
    'stadt, wohnort, ort, land, bundesland, nationalität, sprache, muttersprache, firma, unternehmen, arbeitgeber, abteilung, branche, beruf, berufsbezeichnung, stelle, rolle, geschlecht, bildung, abschluss, produkt, marke, tarif, monat, wochentag',
  ),
  ...named(
    'ville, pays, région, nationalité, langue, entreprise, société, employeur, service, secteur, métier, poste, fonction, genre, sexe, diplôme, produit, marque, mois',
  ),
  ...named(
    'ciudad, país, idioma, empresa, sector, profesión, puesto, género, sexo, producto, marca, città, paese, lingua, azienda, settore, professione, ruolo, genere, sesso, prodotto, cidade, setor, profissão, cargo, produto, stad, taal, bedrijf, sector, beroep, functie, geslacht, merk',
  ),
  ...named(FURTHER_FACTS),
])

/** `What do you like?`, `何が好きですか？`, `Suggestions`: those that ask for a name were found before. */
const ASKS_WHAT = new RegExp(
  plain(
    [
      "^(?:what|why|was|warum|wieso|que|qu['’]|pourquoi|por que|cosa|che cosa|perche|o que|wat|waarom|vad|varfor|hva|hvad|hvorfor|mita|miksi|co|dlaczego|proc|mit|miert|ce|de ce|ne(?:yi)?|neden|τι|γιατι|что|почему|зачем|що|чому|ما|ماذا|لماذا)(?!\\p{L}) ",
      '何[がをに]|なぜ|どうして|什么|什麼|哪些|为什么|무엇|무슨|왜',
      'อะไร|ปรับปรุง|เรื่องใด|อย่างไร|ทำไม|ความ(?:คิด)?เห็น|ข้อเสนอ|เหตุผล|^(?:क्या|क्यों) |सुझाव|टिप्पणी|^(?:چه|چرا) |پیشنهاد|توضیحات|^(?:מה|למה) |הערות|הצעות',
      '^(?:apa|mengapa|kenapa) |saran|komentar|masukan|tại sao|góp ý|nhận xét|^(?:što|šta|zašto|какво|защо) |prijedlo[gz]|предложения',
      '^(?:any |other |further |weitere |autres |altri |otros |outros )?(?:comments?|remarks?|feedback|suggestions?|reasons?|notes?|improvements?|(?:dis)?likes|wishes|ideas|kommentare?|anmerkung(?:en)?|bemerkung(?:en)?|hinweise|grund|grunde|begrundung|(?:verbesserungs)?vorschlage?|lob|kritik|wunsche|sonstiges|commentaires?|remarques?|raisons?|avis|idees|comentarios?|sugerencias|sugestoes|motivos?|observaciones|observacoes|commenti|commento|suggerimenti|opmerking(?:en)?|suggesties|toelichting|kommentar(?:er)?|forslag|synpunkter|kommentti|kommentit|palaute|komentarz(?:e)?|uwagi|sugestie|komentar|poznamk[ay]|megjegyzes(?:ek)?|comentarii|yorum(?:lar)?|oneri(?:ler)?|σχολια|προτασεις|комментари[ийя]|замечания|пожелания|предложения|коментар[иі]?|побажання)$',
      '^(?:(?:기타|추가) ?(?:의견|사항)|하고 싶은 말|ご?(?:意見|感想|要望|理由|コメント)|自由記述|备注|意见|建议|评论|原因|意見|의견|이유|건의 ?사항|تعليقات?|ملاحظات)$',
    ].join('|'),
  ),
  'u',
)

/** `Other (please specify)`, `その他（具体的に）` */
const OTHERS = new RegExp(
  plain(
    `^(?:${[
      'other|(?:etwas )?andere[rs]?|sonstige[rs]?|autres?|otr[oa]s?|altr[oaie]|outr[oa]s?|anders|annat|andet|annet|muu|inn[ey]|jin[eé]|egyéb|diğer|altceva|khác',
      'άλλο|другое|друго|інше|その他|其他|其它|기타|أخرى|अन्य|อื่น ?ๆ|سایر|אחר|lain(?:nya|-lain)|ostalo|drugo|iné|kita|cits|muud',
    ].join(
      '|',
    )})(?:,? (?:please specify|bitte angeben|und zwar|namelijk|nämligen|nemlig|mikä))?\\s*(?:[(（].*)?$`,
  ),
  'u',
)

/** What a question is about that people answer with a name: but of a thing, a place or a trade. */
const ABOUT_A_THING = new RegExp(
  plain(
    [
      '(?<!\\p{L})(?:brands?|job title|occupation|profession|marken?|beruf|(?:sie|du) beruflich|marques?|métier|marcas?|profesión|se dedica|profissão|marche?|che lavoro|professione|merk|beroep)(?!\\p{L})',
      '(?<!\\p{L})(?:märken?|mærker?|merke|yrke|vad arbetar du|hvad arbejder du|hva jobber du|merkki|ammatti\\p{L}*|mark[aię]|zawód|značka|povolání|márk[aá]\\p{L}*|foglalkozás\\p{L}*|meslek|mesleğiniz|nhãn hiệu|nghề)(?!\\p{L})',
      '(?<!\\p{L})(?:(?:which|what) (?:city|town)|welcher stadt|quelle ville|qué ciudad|quale città|que cidade|welke stad|vilken stad|hvilken by|missä kaupungissa|jakim mieście|kterém městě|melyik városban|ce oraș|hangi şehir\\p{L}*|thành phố nào|kota mana)(?!\\p{L})',
      'ποια πόλη|каком городе|якому місті|кой град|哪个城市|どの市|お住まいの市|어느 도시|أي مدينة|איזו עיר',
      'μάρκα|επάγγελμα|марка|бренд|кем вы работаете|профессия|ブランド|職業|品牌|职业|브랜드|직업|العلامة التجارية|مهنت',
    ].join('|'),
  ),
  'u',
)

/** "Who in your profession helped you?" */
const ASKS_WHO = new RegExp(
  [
    String.raw`(?<!\p{L})(?:who(?:m|se)?|we[rmn]|wie(?= (?:heeft|heef|is|was|zijn|waren|hielp|gaf|kan|zou|moet|wil|bent)(?!\p{L}))|qui|quien(?:es)?|chi|quem|hvem|kuka|kto|kogo|kdo|koho|ki(?:t|vel)?|kim(?:i|le)?|ποιο[νςι]|кто|кого)(?!\p{L})|^vem |(?<!\p{L})(?:av|med|till) vem(?!\p{L})`,
    plain(
      '誰|谁|だれ|どなた|누구|누가|ใคร|(?<!\\p{L})(?:siapa|कौन|किसने|किसके|किससे|किसको|מי|چه کسی)(?!\\p{L})|(?<!\\p{L})ai (?:đã|giới|khuyên|giúp|tư)|^من ',
    ),
  ].join('|'),
  'u',
)

/** `Contact`, `Kontakt`: the person, or how they are reached */
const CONTACT =
  /conta[ck]t|kontakt|контакт|recapito|yhtey|kapcsolat|elérhet|iletişim|επικοιν|联系|連絡|연락|liên hệ/iu

export const asksForContact = (header: string): boolean => CONTACT.test(header)

export const asksWho = (header: string): boolean => ASKS_WHO.test(plain(headerKey(header)))

/** `Residenza`, `Where do you live?`: some answer with their town, others with their whole address. */
const HOME = new RegExp(
  plain(
    [
      '(?<!p)residen[czt]|wohnsitz|wohnort|woonplaats|verblijfplaats|bosted|bostad|hemort|bopæl|asuinpaik|kotipaik|zamieszkani|bydlis|lakóhely|lakhely|reședinț|ikamet|domicil|abitazione|dimora',
      'κατοικ|жительств|проживани|проживання|местоживе|居住|住まい|거주|사는 곳|السكن|الإقامة|מגורים|tempat tinggal|nơi (?:ở|cư trú)',
      '(?<!\\p{L})(?:where .*live(?!\\p{L})|wo wohn|où .*habit|dónde viv|dove (?:abit|viv)|onde (?:mora|viv)|waar woon|var bor|hvor bor|missä asu|gdzie .*mieszka|kde .*bydl|hol lak|unde locui|nerede (?:otur|yaş))',
      'πού (?:μέν|ζ)|где .*жив|де .*(?:жив|мешка)|къде жив',
    ].join('|'),
  ),
  'u',
)

export const asksForHome = (header: string): boolean => HOME.test(plain(headerKey(header)))

/** Chinese, Japanese and Korean questions that ask neither who nor for a name */
const ASKS_NOT_WHO =
  /^(?!.*(?:名|姓|谁|誰|だれ|どなた|称呼|呼び|누구|누가|이름|성함|성명|성 함|불러)).*[\p{Script=Han}\p{Script=Hangul}].*[?？]\s*\*?$/su

/** Whatever languages ask for a name in so many words, those rules know it: `Would you like to add anything?` */
const IS_LONG_QUESTION =
  /^(?:[^\p{L}]*[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}]\S*[ \u00a0]+){3,}\S*[ \u00a0]?[?;]\s*\*?$/u

/** "Favourite singer", whom everybody knows, but not "Favourite teacher" */
const FAVOURITE = new RegExp(
  plain(
    '^(?!.*(?:teacher|colleague|nurse|doctor|doktor|arzt|médic|medic|врач|лікар|lehrer|kolleg|trainer|coach|prof|maestr|insegnant|docent|lärare|nauczyciel|učitel|учител)).*(?:favou?rite?|liebling|préféré|preferid|preferit|favoriet|yndling|lempi|ulubion|oblíben|obľúben|kedvenc|preferat|en sevdi|αγαπημέν|любим|улюблен|好きな|最喜欢|좋아하는|المفضل|yêu thích|favorit|האהוב)',
  ),
  'u',
)

export const asksForFavourite = (header: string): boolean =>
  FAVOURITE.test(plain(headerKey(header)))

/** The option of a question that has a column for each: `Channels [Other]`, `Channels_Other`, `Channels: Other` */
const LAST_PART = /.*(?:\[|[_/:：=]| - )\s*([^[\]_/:：=]+?)[\])]?\s*$/su

/** `Letter` of `Channels [Letter]`; null where a question has no such parts. */
export const lastPartOf = (header: string): string | null => LAST_PART.exec(header)?.[1] ?? null

/** Whether those write here who chose none of a question's options. */
function asksForOthers(header: string): boolean {
  const part = lastPartOf(header)
  return [header, ...(part ? [part] : [])].some((text) =>
    OTHERS.test(plain(headerKey(withoutNumbering(text)))),
  )
}

/** Whether a header says by itself that it asks for something else than a person's name. */
export function asksNoName(written: string): boolean {
  const header = inLatin(written)
  const key = plain(headerKey(withoutNumbering(header)))
  return (
    ASKS_WHAT.test(key) ||
    (asksForOthers(header) && !ASKS_WHO.test(key)) ||
    (ABOUT_A_THING.test(key) && !NAME.test(key) && !ASKS_WHO.test(key)) ||
    ASKS_NOT_WHO.test(header) ||
    (IS_LONG_QUESTION.test(header) && !ASKS_WHO.test(key) && !NAME.test(key)) ||
    ABOUT_SOMEBODY.has(key.replace(/^(?:your|ihre?|deine?|votre|ton|ta|su|tu|jouw|uw) /, '')) ||
    NAMES_ONLY_A_THING.test(key)
  )
}

/** The number that somebody has at work, at school, with an office or a company; in each language. */
const OWN_NUMBER = new RegExp(
  [
    String.raw`\b(?:employee|staff|personnel|payroll|student|pupil|patient|member(?:ship)?|insurance|policy|passport|identity(?: card)?|id card|social security|tax(?:payer)?|driv(?:ing|er['’]?s?) licen[cs]e|(?:bank )?account|credit card|customer|client) ?-?(?:id|number|no|nr|#)\W*(?:\(.*)?$`,
    String.raw`(?:personal|mitarbeiter|matrikel|studierenden|studenten|schuler|versicherten|versicherungs|ahv-?|steuer|identifikations|pass|ausweis|fuhrerschein|kunden|mitglieds|patienten|konto|karten)[- ]?(?:nummer|nr|id)\b`,
    String.raw`(?:paspoort|personeels|medewerkers?|studenten?|verzekerings|polis|klant|lidmaatschaps|rekening|burgerservice|patient(?:en)?|rijbewijs)[- ]?(?:nummer|nr|id)\b`,
    String.raw`\b(?:numero|num|n ?[°º]|identifiant) ?(?:de |du |d'|del |di |do |da )?(?:la )?(?:passeport|securite sociale|assure|assurance|employe|salarie|etudiant|adherent|client|compte|carte|permis|patient|pasaporte|seguridad social|seguro|empleado|estudiante|socio|cuenta|paciente|identidad|passaporto|matricola|assicurazione|dipendente|tessera|conto|patente|passaporte|funcionario|estudante|aluno|conta|seguranca social|utente)\b`,
    String.raw`\bpat ?-? ?(?:nr|id|no)\b|\biban\b|^(?:ssn|nino|dni|nie|nif|cpf|bsn|matricule|matricola|codice fiscale)$`,
  ].join('|'),
)

/** The first that matches gives the reason. */
const PII_HEADERS: readonly HeaderRule[] = [
  {
    reason: EMAILS,
    further: FURTHER_WORDS.emails,
    hasSigns: true,
    hasDigits: true,
    isLong: true,
    contains: named('email, e-mail, correo, courriel, posta elettronica, correio'),
    is: ['mail'],
    asked:
      /e-?mail[ -]?add?res|(?:direccion|indirizzo|endereco) (?:de |di )?(?:e-?mail|correo|posta|correio)|(?:su|tu|el|un) correo electronico/,
  },
  {
    reason: NAMES,
    further: FURTHER_WORDS.names,
    is: [
      ...named(
        'name, first, last, fullname, firstname, lastname, forename, surname, givenname, familyname, recipientname, recipientfirstname, recipientlastname, respondentname, yourname, nickname, username, login, respondent, participant, participantname, interviewee, contact, contactperson, contactdetails, contactinformation',
      ),
      ...named(
        'vorname, nachname, familienname, benutzername, nutzername, spitzname, teilnehmer, teilnehmerin, teilnehmer:in, teilnehmername, ansprechpartner, ansprechpartnerin, kontakt, kontaktperson, kontaktdaten',
      ),
      ...named(
        "coordonnées, prénom, prenom, nom, nomcomplet, nomdefamille, nometprénom, prénometnom, nomd'utilisateur, participant(e), participante, nombre, apellido, apellidos, nome, cognome",
      ),
      ...named(
        'nombres, nombrecompleto, nombreyapellido, nombreyapellidos, nombredeusuario, apellidosynombre, nomecompleto, nomeecognome, cognomeenome, nominativo, sobrenome, apelido, primeironome, nomeesobrenome, naam, voornaam, achternaam, tussenvoegsel, roepnaam, volledigenaam, voor-enachternaam, gebruikersnaam, deelnemer',
      ),
    ],
    asked: NAME_ASKED,
  },
  {
    reason: PHONES,
    further: FURTHER_WORDS.phones,
    hasSigns: true,
    hasDigits: true,
    isLong: true,
    contains: named(
      'phone, mobile, handy, telefon, telefoon, telemovel, cellulare, numero de movil, numero de celular',
    ),
    is: named(
      'tel, movil, celular, portable, gsm, mobiel, mobielnummer, rufnummer, mobilnummer, mobilnr, tlf, tlf-nr, cell, cellno, mob, mobno, contactno, contactnumber, n°tel, nrtel, notel',
    ),
    asked:
      /\b(?:phone|mobile|cell) number\b|(?:telefon|handy|telefoon)nummer|\bmobiele? nummer\b|numero (?:de |di )?(?:telephone|portable|telefono|telefone|celular|cellulare|movil|telemovel)/,
  },
  {
    reason: IPS,
    hasSigns: true,
    hasDigits: true,
    isLong: true,
    contains: named(
      'ip address, ipaddress, ip-adres, adresse ip, direccion ip, indirizzo ip, endereco ip',
    ),
    is: ['ip', 'ipaddr'],
  },
  {
    reason: WHEREABOUTS,
    isNeverRated: true,
    further: FURTHER_WORDS.places,
    contains: named(
      'latitude, longitude, geo location, geolocation, street, address, zip, postal, postcode, plz, straße, strasse, adresse, anschrift, postleitzahl, direccion, domicil, indirizzo, endereco, straat, huisnummer',
    ),
    begins: 'location',
    is: named(
      'via, cap, cep, gps, lat, lng, coordinates, koordinaten, adresa, osoite, lakcím, διεύθυνση, адрес, адреса, العنوان, 주소, 住所, 地址',
    ),
    words: /\b(?:calle|rua|morada|(?:woon|huis|post|thuis)?adres)\b/,
    furtherAsked: FURTHER_WORDS.placesAsked,
    asked:
      /\b(?:your|home|street|postal|mailing) address\b|\b(?:zip|postal) code\b|\bpostcode\b|\bihre adresse\b|anschrift|postleitzahl|\bvotre adresse\b(?! e-?mail)|\bcode postal\b|(?:- |\[)address\W*$|\b(?:su|tu|tuo|suo|seu|teu) (?:direccion|domicilio|indirizzo|endereco)\b|\b(?:je|jouw|uw) (?:woon|huis|post)?adres\b|\bcodigo postal\b|\bcodice postale\b/,
  },
  {
    reason: PERSONAL_IDS,
    further: FURTHER_WORDS.numbers,
    contains: named(
      'prolific, worker id, workerid, mturk, panel id, panelid, panelist, psid, external ref, externalref, external data ref, externaldata ref, externaldataref, respondent id, respondentid, user id, userid, customer id, customerid, account id, accountid, befragten-id, id du répondant',
    ),
    is: named('pid, rid, uid, responseid'),
    numbers: OWN_NUMBER,
    asked: /\b(?:prolific|mturk|worker|panel) id\b/,
  },
  {
    reason: LINK_COLUMNS,
    hasSigns: true,
    isLong: true,
    contains: named('linkedin, twitter, instagram, social, url, website'),
    asked:
      /\b(?:your|ihr|dein|votre|ton)e? (?:\S+ ){0,3}(?:linkedin|twitter|instagram|profile?|handle|url|website)\b/,
  },
  {
    reason: 'Dates of birth',
    further: FURTHER_WORDS.births,
    hasSigns: true,
    isDate: true,
    contains: named(
      'birth, geburt, naissance, anniversaire, nacimiento, cumpleaños, nascimento, nascita, compleanno, geboorte, verjaardag',
    ),
    is: named('dob, born, bday, aniversário, né(e)le'),
    words: /^geb(?:oren)?[ -]*(?:dat(?:um)?|am|tag)?$|\b(?:fecha|data)(?: d[ei])? na[cs]c?$/,
    asked:
      /\bdate of birth\b|\bbirth ?date\b|\bwhen were you born\b|geburtsdatum|\bwann \w+ (?:sie|du) geboren|date de naissance|\bquand \S+ ne|fecha de nacimiento|\bcuando nacio|data de nascimento|\bquando nasceu|data di nascita|\bquando (?:sei|e) nat|geboortedatum|\bwanneer bent? (?:je|u) geboren/,
  },
]

const matches = (
  key: string,
  { contains = [], begins, is = [], words, further }: HeaderRule,
): boolean =>
  contains.some((part) => key.includes(part)) ||
  (begins !== undefined && key.startsWith(begins)) ||
  is.includes(key.replaceAll(' ', '')) ||
  words?.test(key) === true ||
  further?.test(key) === true

export interface AskedColumn {
  /** As it was asked, where the header is only its code. */
  question?: string
  /** The answers are points of a scale, or options that many chose. */
  isChoice?: boolean
  /** They are points of a scale. */
  isRating?: boolean
  /** The answers are plain words, without the signs of numbers, addresses and links. */
  isWords?: boolean
  /** None is as long as an address or a phone number: many chose each, or all are amounts. */
  isShort?: boolean
  /** All say yes or no, are ticks or ranges: who uses a phone, and not its number. */
  isTicked?: boolean
  /** Small numbers. */
  areAmounts?: boolean
  /** Neither addresses nor phone numbers, as what people say of a website. */
  areOthers?: boolean
  /** And in several words, as no handle is. */
  arePhrases?: boolean
  /** As far as the numbers show: `3200` is no year. */
  areDates?: boolean
  /** The only answer is in the header: under "Email" stands who chose "Email". */
  isOption?: boolean
  /** The survey platform wrote it, not the respondent. */
  isAboutResponse?: boolean
}

/** Where the number itself says where: `Street number`, `Zip code (first digits)`, `GPS latitude` */
const BY_NUMBER =
  /(?<!\p{L})(?:n(?:um(?:ber|ero)?|umer|r|o|[°º])|l[ao]t|lo?ng?|gps|cap|cep)(?!\p{L})|nummer|numret|zip|post|plz|code|codigo|codice|kod|titude|geo|coord|koord|код|индекс|індекс|番|号/u

/** `Website satisfaction`, but not `Website` */
const hasSeveralWords = (key: string): boolean => /\S[ [(]+\S/.test(key)

/** A header that is a whole question names things that it doesn't ask for. */
const isQuestion = (header: string): boolean =>
  /[?？؟]/.test(header) || header.trim().split(/\s+/).length > 5

/**
 * "How satisfied are you with the mobile app?" gathers no phone numbers, and "What do you like
 * about our website?" no links. Kept private, its answers would be looked for in all that is
 * shared, and "Very satisfied" is found everywhere.
 */
export function headerReason(
  written: string,
  { question: asWritten = written, ...about }: AskedColumn,
): string | undefined {
  const [header, question] = [inLatin(written), inLatin(asWritten)]
  const { isChoice, isRating, isWords, isShort } = about
  if (about.isOption || about.isTicked || (isRating && about.areOthers)) return undefined
  const key = isChoice && isQuestion(header) ? null : plain(headerKey(withoutNumbering(header)))
  const asked = plain(headerKey(question))
  const numbered = isQuestion(question) && (isChoice || isWords) ? '' : asked
  const isAside = isWords && isQuestion(header)
  // `Telefon` below "Ways of contact"
  const whole = question.endsWith(header) ? question : header
  const isRated = isShort && hasSeveralWords(headerKey(withoutNumbering(whole)))
  const isMeasured = isRated && about.areAmounts && !BY_NUMBER.test(asked)
  return PII_HEADERS.find(
    (rule) =>
      (key !== null &&
        !(isAside && rule.hasSigns) &&
        !(about.areOthers && rule.hasDigits) &&
        !(about.arePhrases && rule.reason === LINK_COLUMNS) &&
        !(isRated && rule.isLong) &&
        !(isRating && rule.isNeverRated) &&
        !(about.areDates === false && rule.isDate) &&
        !(isMeasured && rule.isNeverRated) &&
        matches(key, rule)) ||
      rule.numbers?.test(numbered) ||
      rule.asked?.test(asked) ||
      rule.furtherAsked?.test(asked),
  )?.reason
}

/** Whether a column holds who people are, or how to reach them. */
export const namesPeople = (header: string): boolean =>
  [EMAILS, NAMES, PHONES].includes(headerReason(header, {}) ?? '')
