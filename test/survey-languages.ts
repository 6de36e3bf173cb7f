/** How people in one country write a survey, and answer it. Each text is a list: `a | b`. */
export interface SurveyLanguage {
  /** As a computer there names it. */
  locale: string
  /** In which its spreadsheets write a plain CSV. */
  encoding: string
  /**
   * Decides how an amount is written, 12,50 or 12.50, and so which sign a plain CSV can put
   * between its fields. Where it is the comma, spreadsheets usually part the fields with
   * semicolons, because an unquoted 12,50 would otherwise fall into two cells. English, Japanese,
   * Chinese, Korean and Arabic have the point here, the other languages the comma. The type admits
   * no third sign, so a language written with another one, such as the Arabic separator ٫, needs a
   * wider type first.
   */
  decimal: '.' | ','
  /** `#` is the amount. */
  money: string
  /** In place of an amount. */
  remarks: string
  /** Many choose among these. */
  channels: string
  /** What a few name in their own words. */
  own: string
  /** From low to high. */
  ages: string
  /** The same of a time. */
  since: string
  /** One of them each. */
  plans: string
  /** What somebody chooses who can't or won't say. */
  noAnswer: string
  /**
   * Free answers that are hard on a CSV, in much the same order throughout: the search that finds
   * nothing, a mode in quotation marks, two complaints side by side, and a short remark. An ASCII
   * comma or semicolon that is also the separator splits a cell unless the cell is quoted, and a
   * straight quote within a quoted cell has to be doubled: `A "dark" mode` is stored as `"A
   * ""dark"" mode"`. Marks such as « » or 、 need no quoting, but the encoding has to have them. A
   * text can't contain ` | `, which ends it.
   */
  texts: string
  /** About channels, a price, years, an age, a plan, what is missing, and a rating. */
  questions: string
}

/**
 * The same place in `channels`, `ages`, `since`, `plans` and `questions` stands for the same
 * choice in each language, with 6, 5, 4, 4 and 7 items, so a new entry should keep both order and
 * count. `money` varies in length, but ends with the bare `#`. Sorting can't restore the order of
 * `since`: in Turkish, `2 yıldan fazla`, the longest, would come before `6 aydan az`, the
 * shortest. Romanian has ţ and ş with a cedilla, because windows-1250 lacks the letters with a
 * comma below. Greek questions end with a semicolon, their question mark, so even a header row can
 * contain that separator.
 */
export const SURVEY_LANGUAGES: readonly SurveyLanguage[] = [
  {
    locale: 'en_GB',
    encoding: 'windows-1252',
    decimal: '.',
    money: '£# | # GBP | # pounds | #',
    remarks: 'about # | #, not a penny more | between # and twice that',
    channels: 'Email | Phone | Live chat | Letter | In person | Forum',
    own: 'Fax | my brother | Carrier pigeon',
    ages: 'Less than 18 | 18-29 | 30-49 | 50-65 | More than 65',
    since: 'Less than 6 months | 6-12 months | 1-2 years | More than 2 years',
    noAnswer: "Don't know",
    plans: 'Yes, soon | Yes, later | No, never | Undecided yet',
    texts: 'The search, mostly; it finds nothing | A "dark" mode | Too slow, too dear | Nothing',
    questions:
      'Which channels do you use? | What would you pay a month? | How many years have you worked? | How old are you? | Will you buy it? | What is missing? | How likely are you to recommend it?',
  },
  {
    locale: 'de_DE',
    encoding: 'windows-1252',
    decimal: ',',
    money: '# € | €# | # Euro | # EUR | #',
    remarks: 'ca. # | # Euro, mehr nicht | höchstens #',
    channels: 'E-Mail | Telefon | Chat | Brief | Persönlich | Forum',
    own: 'Fax | über Kollegen | Brieftaube',
    ages: 'Unter 18 | 18-29 | 30-49 | 50-65 | Über 65',
    since: 'Weniger als 6 Monate | 6-12 Monate | 1-2 Jahre | Mehr als 2 Jahre',
    noAnswer: 'Keine Angabe',
    plans: 'Ja, bald | Ja, später | Nein, nie | Weiß noch nicht genau',
    texts:
      'Die Suche; sie findet nichts | Ein „dunkler“ Modus | Zu langsam, zu teuer | Müßte schöner sein',
    questions:
      'Welche Kanäle nutzen Sie? | Was würden Sie im Monat zahlen? | Wie viele Jahre arbeiten Sie schon? | Wie alt sind Sie? | Werden Sie es kaufen? | Was fehlt Ihnen? | Wie wahrscheinlich empfehlen Sie uns?',
  },
  {
    locale: 'fr_FR',
    encoding: 'windows-1252',
    decimal: ',',
    money: '# € | # euros | #',
    remarks: 'environ # | # €, pas plus | entre # et le double',
    channels: 'E-mail | Téléphone | Chat | Courrier | En personne | Forum',
    own: 'Fax | mon frère | Pigeon voyageur',
    ages: 'Moins de 18 ans | 18-29 ans | 30-49 ans | 50-65 ans | Plus de 65 ans',
    since: 'Moins de 6 mois | 6-12 mois | 1-2 ans | Plus de 2 ans',
    noAnswer: 'Ne sait pas',
    plans: 'Oui, bientôt | Oui, plus tard | Non, jamais | Pas encore décidé',
    texts:
      'La recherche ; elle ne trouve rien | Un mode « sombre » | Trop lent, trop cher | Être rassuré',
    questions:
      'Quels canaux utilisez-vous ? | Combien paieriez-vous par mois ? | Depuis combien d’années travaillez-vous ? | Quel âge avez-vous ? | L’achèterez-vous ? | Que manque-t-il ? | Nous recommanderiez-vous ?',
  },
  {
    locale: 'es_ES',
    encoding: 'windows-1252',
    decimal: ',',
    money: '# € | # euros | #',
    remarks: 'unos # | # euros, no más | como mucho #',
    channels: 'Correo | Teléfono | Chat | Carta | En persona | Foro',
    own: 'Fax | mi hermano | Paloma mensajera',
    ages: 'Menos de 18 | 18-29 | 30-49 | 50-65 | Más de 65',
    since: 'Menos de 6 meses | 6-12 meses | 1-2 años | Más de 2 años',
    noAnswer: 'No sabe',
    plans: 'Sí, pronto | Sí, más tarde | No, nunca | Aún por decidir',
    texts:
      'La búsqueda; no encuentra nada | Un modo "oscuro" | Muy lento, muy caro | El año que viene, quizá',
    questions:
      '¿Qué canales utiliza? | ¿Cuánto pagaría al mes? | ¿Cuántos años lleva trabajando? | ¿Qué edad tiene? | ¿Lo comprará? | ¿Qué falta? | ¿Nos recomendaría?',
  },
  {
    locale: 'it_IT',
    encoding: 'windows-1252',
    decimal: ',',
    money: '€ # | # € | # euro | #',
    remarks: 'circa # | # euro, non di più | al massimo #',
    channels: 'Posta elettronica | Telefono | Chat | Lettera | Di persona | Forum',
    own: 'Fax | mio fratello | Piccione viaggiatore',
    ages: 'Meno di 18 anni | 18-29 anni | 30-49 anni | 50-65 anni | Più di 65 anni',
    since: 'Meno di 6 mesi | 6-12 mesi | 1-2 anni | Più di 2 anni',
    noAnswer: 'Non so',
    plans: 'Sì, presto | Sì, più tardi | No, mai | Ancora da decidere',
    texts:
      'La ricerca; non trova niente | Una modalità "scura" | Troppo lento, troppo caro | Perché è così',
    questions:
      'Quali canali usa? | Quanto pagherebbe al mese? | Da quanti anni lavora? | Quanti anni ha? | Lo comprerà? | Che cosa manca? | Ci raccomanderebbe?',
  },
  {
    locale: 'pt_BR',
    encoding: 'windows-1252',
    decimal: ',',
    money: 'R$ # | R$# | # reais | #',
    remarks: 'uns # | R$ #, não mais | no máximo #',
    channels: 'E-mail | Telefone | Chat | Carta | Pessoalmente | Fórum',
    own: 'Fax | meu irmão | Pombo-correio',
    ages: 'Menos de 18 anos | 18 a 29 anos | 30 a 49 anos | 50 a 65 anos | Mais de 65 anos',
    since: 'Menos de 6 meses | 6 a 12 meses | 1 a 2 anos | Mais de 2 anos',
    noAnswer: 'Não sei',
    plans: 'Sim, em breve | Sim, mais tarde | Não, nunca | Ainda por decidir',
    texts: 'A busca; não acha nada | Um modo "escuro" | Muito lento, muito caro | Está bom assim',
    questions:
      'Quais canais você usa? | Quanto pagaria por mês? | Há quantos anos trabalha? | Qual é a sua idade? | Vai comprar? | O que falta? | Você nos recomendaria?',
  },
  {
    locale: 'nl_NL',
    encoding: 'windows-1252',
    decimal: ',',
    money: '€ # | € # | # euro | #',
    remarks: 'ongeveer # | # euro, niet meer | hooguit #',
    channels: 'E-mail | Telefoon | Chat | Brief | Persoonlijk | Forum',
    own: 'Fax | mijn broer | Postduif',
    ages: 'Jonger dan 18 | 18-29 | 30-49 | 50-65 | Ouder dan 65',
    since: 'Minder dan 6 maanden | 6-12 maanden | 1-2 jaar | Meer dan 2 jaar',
    noAnswer: 'Weet ik niet',
    plans: 'Ja, binnenkort | Ja, later | Nee, nooit | Nog te bepalen',
    texts:
      'Het zoeken; het vindt niets | Een "donkere" modus | Te traag, te duur | Eén enkele pagina',
    questions:
      'Welke kanalen gebruikt u? | Wat zou u per maand betalen? | Hoeveel jaar werkt u al? | Hoe oud bent u? | Gaat u het kopen? | Wat ontbreekt er? | Zou u ons aanbevelen?',
  },
  {
    locale: 'sv_SE',
    encoding: 'windows-1252',
    decimal: ',',
    money: '# kr | # kronor | # SEK | #',
    remarks: 'cirka # | # kr, inte mer | högst #',
    channels: 'E-post | Telefon | Chatt | Brev | Personligen | Forum',
    own: 'Fax | min bror | Brevduva',
    ages: 'Under 18 år | 18-29 år | 30-49 år | 50-65 år | Över 65 år',
    since: 'Mindre än 6 månader | 6-12 månader | 1-2 år | Mer än 2 år',
    noAnswer: 'Vet ej',
    plans: 'Ja, snart | Ja, senare | Nej, aldrig | Inte bestämt än',
    texts:
      'Sökningen; den hittar inget | Ett "mörkt" läge | För långsamt, för dyrt | Något enklare',
    questions:
      'Vilka kanaler använder du? | Vad skulle du betala i månaden? | Hur många år har du arbetat? | Hur gammal är du? | Kommer du att köpa den? | Vad saknas? | Skulle du rekommendera oss?',
  },
  {
    locale: 'da_DK',
    encoding: 'windows-1252',
    decimal: ',',
    money: '# kr. | kr. # | # DKK | #',
    remarks: 'ca. # | # kr., ikke mere | højst #',
    channels: 'Mail | Telefon | Chat | Brev | Personligt | Forum',
    own: 'Fax | min bror | Brevdue',
    ages: 'Under 18 år | 18-29 år | 30-49 år | 50-65 år | Over 65 år',
    since: 'Mindre end 6 måneder | 6-12 måneder | 1-2 år | Mere end 2 år',
    noAnswer: 'Ved ikke',
    plans: 'Ja, snart | Ja, senere | Nej, aldrig | Ikke besluttet endnu',
    texts:
      'Søgningen; den finder intet | En "mørk" tilstand | For langsomt, for dyrt | Færre sider',
    questions:
      'Hvilke kanaler bruger du? | Hvad ville du betale om måneden? | Hvor mange år har du arbejdet? | Hvor gammel er du? | Vil du købe den? | Hvad mangler? | Ville du anbefale os?',
  },
  {
    locale: 'pl_PL',
    encoding: 'windows-1250',
    decimal: ',',
    money: '# zł | # PLN | # złotych | #',
    remarks: 'około # | # zł, nie więcej | najwyżej #',
    channels: 'E-mail | Telefon | Czat | List | Osobiście | Forum',
    own: 'Faks | mój brat | Gołąb pocztowy',
    ages: 'Mniej niż 18 lat | 18-29 lat | 30-49 lat | 50-65 lat | Więcej niż 65 lat',
    since: 'Mniej niż 6 miesięcy | 6-12 miesięcy | 1-2 lata | Więcej niż 2 lata',
    noAnswer: 'Nie wiem',
    plans: 'Tak, wkrótce | Tak, później | Nie, nigdy | Jeszcze nie wiem dokładnie',
    texts:
      'Wyszukiwanie; nic nie znajduje | Tryb „ciemny” | Zbyt wolno, zbyt drogo | Jak u Müllera w Łodzi',
    questions:
      'Z jakich kanałów Pan/Pani korzysta? | Ile zapłaciłby Pan miesięcznie? | Od ilu lat Pan/Pani pracuje? | W jakim jest Pan/Pani wieku? | Czy kupi to Pan/Pani? | Czego brakuje? | Czy poleciłby nas Pan?',
  },
  {
    locale: 'cs_CZ',
    encoding: 'windows-1250',
    decimal: ',',
    money: '# Kč | # korun | # CZK | #',
    remarks: 'asi # | # Kč, víc ne | nejvýš #',
    channels: 'E-mail | Telefon | Chat | Dopis | Osobně | Fórum',
    own: 'Fax | můj bratr | Poštovní holub',
    ages: 'Méně než 18 let | 18-29 let | 30-49 let | 50-65 let | Více než 65 let',
    since: 'Méně než 6 měsíců | 6-12 měsíců | 1-2 roky | Více než 2 roky',
    noAnswer: 'Nevím',
    plans: 'Ano, brzy | Ano, později | Ne, nikdy | Ještě nerozhodnuto',
    texts: 'Vyhledávání; nic nenajde | „Tmavý“ režim | Příliš pomalé, příliš drahé | Žádná chyba',
    questions:
      'Jaké kanály používáte? | Kolik byste platili měsíčně? | Kolik let pracujete? | Kolik je vám let? | Koupíte si to? | Co chybí? | Doporučili byste nás?',
  },
  {
    locale: 'tr_TR',
    encoding: 'windows-1254',
    decimal: ',',
    money: '# TL | ₺# | # lira | #',
    remarks: 'yaklaşık # | # TL, fazlası değil | en çok #',
    channels: 'E-posta | Telefon | Sohbet | Mektup | Yüz yüze | Forum',
    own: 'Faks | kardeşim | Posta güvercini',
    ages: '18 yaşından küçük | 18-29 | 30-49 | 50-65 | 65 yaşından büyük',
    since: '6 aydan az | 6-12 ay | 1-2 yıl | 2 yıldan fazla',
    noAnswer: 'Bilmiyorum',
    plans: 'Evet, yakında | Evet, sonra | Hayır, asla | Henüz karar vermedim',
    texts:
      'Arama; hiçbir şey bulmuyor | "Koyu" bir görünüm | Çok yavaş, çok pahalı | Işık açık kalıyor',
    questions:
      'Hangi kanalları kullanıyorsunuz? | Ayda ne kadar öderdiniz? | Kaç yıldır çalışıyorsunuz? | Kaç yaşındasınız? | Satın alacak mısınız? | Ne eksik? | Bizi tavsiye eder misiniz?',
  },
  {
    locale: 'ru_RU',
    encoding: 'windows-1251',
    decimal: ',',
    money: '# руб. | # ₽ | # рублей | #',
    remarks: 'около # | # руб., не больше | максимум #',
    channels: 'Почта | Телефон | Чат | Письмо | Лично | Форум',
    own: 'Факс | мой брат | Почтовый голубь',
    ages: 'Меньше 18 лет | 18-29 лет | 30-49 лет | 50-65 лет | Больше 65 лет',
    since: 'Менее 6 месяцев | 6-12 месяцев | 1-2 года | Более 2 лет',
    noAnswer: 'Не знаю',
    plans: 'Да, скоро | Да, позже | Нет, никогда | Ещё не решил',
    texts:
      'Поиск; он ничего не находит | «Тёмный» режим | Слишком медленно, слишком дорого | SMS и Excel',
    questions:
      'Какими каналами вы пользуетесь? | Сколько вы платили бы в месяц? | Сколько лет вы работаете? | Сколько вам лет? | Купите ли вы это? | Чего не хватает? | Вы бы нас порекомендовали?',
  },
  {
    locale: 'el_GR',
    encoding: 'windows-1253',
    decimal: ',',
    money: '# € | # ευρώ | #',
    remarks: 'περίπου # | # ευρώ, όχι παραπάνω | το πολύ #',
    channels: 'Ταχυδρομείο | Τηλέφωνο | Συνομιλία | Επιστολή | Από κοντά | Φόρουμ',
    own: 'Φαξ | ο αδελφός μου | Περιστέρι',
    ages: 'Κάτω από 18 | 18-29 | 30-49 | 50-65 | Πάνω από 65',
    since: 'Λιγότερο από 6 μήνες | 6-12 μήνες | 1-2 χρόνια | Περισσότερο από 2 χρόνια',
    noAnswer: 'Δεν ξέρω',
    plans: 'Ναι, σύντομα | Ναι, αργότερα | Όχι, ποτέ | Ακόμη σκέφτομαι',
    texts: 'Η αναζήτηση, δεν βρίσκει τίποτα | Μια «σκούρα» όψη | Πολύ αργό, πολύ ακριβό | Το Excel',
    questions:
      'Ποια κανάλια χρησιμοποιείτε; | Πόσα θα πληρώνατε τον μήνα; | Πόσα χρόνια εργάζεστε; | Τι ηλικία έχετε; | Θα το αγοράσετε; | Τι λείπει; | Θα μας συστήνατε;',
  },
  {
    locale: 'ja_JP',
    encoding: 'shift_jis',
    decimal: '.',
    money: '#円 | ¥# | #',
    remarks: '約# | #円、それ以上は無理 | 最大#',
    channels: 'メール | 電話 | チャット | 手紙 | 対面 | 掲示板',
    own: 'ファックス | 弟に頼む | 伝書鳩',
    ages: '18歳未満 | 18～29歳 | 30～49歳 | 50～64歳 | 65歳以上',
    since: '6か月未満 | 6～12か月 | 1～2年 | 2年以上',
    noAnswer: 'わからない',
    plans: 'はい、すぐに | はい、後で | いいえ、決して | まだ決めていません',
    texts: '検索です。何も見つかりません | 「暗い」表示 | 遅すぎる、高すぎる | Excelで使いたい',
    questions:
      'どの窓口を使いますか？ | 月にいくら払いますか？ | 何年働いていますか？ | 年齢を教えてください | 購入しますか？ | 何が足りませんか？ | 私たちを薦めますか？',
  },
  {
    locale: 'zh_CN',
    encoding: 'gbk',
    decimal: '.',
    money: '#元 | ¥# | #',
    remarks: '大约# | #元，不能再多 | 最多#',
    channels: '邮件 | 电话 | 聊天 | 信件 | 当面 | 论坛',
    own: '传真 | 找我弟弟 | 信鸽',
    ages: '18岁以下 | 18-29岁 | 30-49岁 | 50-65岁 | 65岁以上',
    since: '不到6个月 | 6-12个月 | 1-2年 | 2年以上',
    noAnswer: '不知道',
    plans: '会，很快 | 会，以后 | 不会，绝不 | 还没有决定',
    texts: '搜索，什么也找不到 | “深色”模式 | 太慢，太贵 | 想在Excel里使用',
    questions:
      '您使用哪些渠道？ | 您每月愿意付多少？ | 您工作多少年了？ | 您的年龄是？ | 您会购买吗？ | 缺少什么？ | 您会推荐我们吗？',
  },
  {
    locale: 'fi_FI',
    encoding: 'windows-1252',
    decimal: ',',
    money: '# € | # euroa | #',
    remarks: 'noin # | # euroa, ei enempää | korkeintaan #',
    channels: 'Sähköposti | Puhelin | Chat | Kirje | Kasvotusten | Foorumi',
    own: 'Faksi | veljeni | Kirjekyyhky',
    ages: 'Alle 18 | 18-29 | 30-49 | 50-65 | Yli 65',
    since: 'Alle 6 kuukautta | 6-12 kuukautta | 1-2 vuotta | Yli 2 vuotta',
    noAnswer: 'En osaa sanoa',
    plans: 'Kyllä, pian | Kyllä, myöhemmin | Ei, ei koskaan | En ole vielä päättänyt',
    texts: 'Haku; se ei löydä mitään | ”Tumma” tila | Liian hidas, liian kallis | Ei mitään',
    questions:
      'Mitä kanavia käytät? | Paljonko maksaisit kuukaudessa? | Montako vuotta olet työskennellyt? | Minkä ikäinen olet? | Aiotko ostaa sen? | Mitä puuttuu? | Suosittelisitko meitä?',
  },
  {
    locale: 'hu_HU',
    encoding: 'windows-1250',
    decimal: ',',
    money: '# Ft | # forint | #',
    remarks: 'kb. # | # Ft, nem több | legfeljebb #',
    channels: 'E-mail | Telefon | Csevegés | Levél | Személyesen | Fórum',
    own: 'Fax | a bátyám | Postagalamb',
    ages: '18 év alatt | 18-29 év | 30-49 év | 50-65 év | 65 év felett',
    since: 'Kevesebb mint 6 hónap | 6-12 hónap | 1-2 év | Több mint 2 év',
    noAnswer: 'Nem tudom',
    plans: 'Igen, hamarosan | Igen, később | Nem, soha | Még nem döntöttem el',
    texts: 'A keresés; nem talál semmit | „Sötét” mód | Túl lassú, túl drága | Nincs hiba',
    questions:
      'Milyen csatornákat használ? | Mennyit fizetne havonta? | Hány éve dolgozik? | Hány éves? | Megveszi? | Mi hiányzik? | Ajánlana minket?',
  },
  {
    locale: 'ko_KR',
    encoding: 'euc-kr',
    decimal: '.',
    money: '#원 | ₩# | #',
    remarks: '약 # | #원, 그 이상은 안 됨 | 최대 #',
    channels: '이메일 | 전화 | 채팅 | 편지 | 대면 | 게시판',
    own: '팩스 | 남동생 | 비둘기',
    ages: '18세 미만 | 18-29세 | 30-49세 | 50-64세 | 65세 이상',
    since: '6개월 미만 | 6-12개월 | 1-2년 | 2년 이상',
    noAnswer: '모르겠음',
    plans: '네, 곧 | 네, 나중에 | 아니요, 절대 | 아직 결정하지 못함',
    texts:
      '검색; 아무것도 찾지 못함 | "어두운" 화면 | 너무 느리고, 너무 비쌈 | Excel에서 쓰고 싶음',
    questions:
      '어떤 채널을 이용하시나요? | 한 달에 얼마를 내시겠어요? | 몇 년 동안 일하셨나요? | 나이가 어떻게 되시나요? | 구매하실 건가요? | 무엇이 부족한가요? | 저희를 추천하시겠어요?',
  },
  {
    locale: 'ar_EG',
    encoding: 'windows-1256',
    decimal: '.',
    money: '# جنيه | # ج.م | #',
    remarks: 'حوالي # | # جنيه، لا أكثر | بحد أقصى #',
    channels: 'البريد | الهاتف | الدردشة | رسالة | شخصيا | المنتدى',
    own: 'الفاكس | أخي | الحمام الزاجل',
    ages: 'أقل من 18 | 18-29 | 30-49 | 50-65 | أكثر من 65',
    since: 'أقل من 6 أشهر | 6-12 شهرا | 1-2 سنة | أكثر من 2 سنة',
    noAnswer: 'لا أعرف',
    plans: 'نعم، قريبا | نعم، لاحقا | لا، أبدا | لم أقرر بعد',
    texts: 'البحث؛ لا يجد شيئا | وضع "داكن" | بطيء جدا، غال جدا | لا شيء',
    questions:
      'ما القنوات التي تستخدمها؟ | كم ستدفع شهريا؟ | كم سنة عملت؟ | كم عمرك؟ | هل ستشتريه؟ | ماذا ينقص؟ | هل توصي بنا؟',
  },
  {
    locale: 'uk_UA',
    encoding: 'windows-1251',
    decimal: ',',
    money: '# грн | # ₴ | # гривень | #',
    remarks: 'близько # | # грн, не більше | максимум #',
    channels: 'Пошта | Телефон | Чат | Лист | Особисто | Форум',
    own: 'Факс | мій брат | Поштовий голуб',
    ages: 'Менше 18 років | 18-29 років | 30-49 років | 50-65 років | Понад 65 років',
    since: 'Менше 6 місяців | 6-12 місяців | 1-2 роки | Понад 2 роки',
    noAnswer: 'Не знаю',
    plans: 'Так, скоро | Так, пізніше | Ні, ніколи | Ще не вирішив',
    texts:
      'Пошук; він нічого не знаходить | «Темний» режим | Надто повільно, надто дорого | Її немає',
    questions:
      'Якими каналами ви користуєтеся? | Скільки б ви платили на місяць? | Скільки років ви працюєте? | Скільки вам років? | Чи купите ви це? | Чого бракує? | Чи порадили б ви нас?',
  },
  {
    locale: 'ro_RO',
    encoding: 'windows-1250',
    decimal: ',',
    money: '# lei | # RON | #',
    remarks: 'cam # | # lei, nu mai mult | cel mult #',
    channels: 'E-mail | Telefon | Chat | Scrisoare | Personal | Forum',
    own: 'Fax | fratele meu | Porumbel',
    ages: 'Sub 18 ani | 18-29 ani | 30-49 ani | 50-65 ani | Peste 65 de ani',
    since: 'Mai puţin de 6 luni | 6-12 luni | 1-2 ani | Mai mult de 2 ani',
    noAnswer: 'Nu ştiu',
    plans: 'Da, în curând | Da, mai târziu | Nu, niciodată | Încă nu m-am hotărât',
    texts: 'Căutarea; nu găseşte nimic | Un mod „întunecat” | Prea lent, prea scump | Nimic',
    questions:
      'Ce canale folosiţi? | Cât aţi plăti pe lună? | De câţi ani lucraţi? | Ce vârstă aveţi? | O veţi cumpăra? | Ce lipseşte? | Ne-aţi recomanda?',
  },
]
