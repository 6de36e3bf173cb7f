/**
 * What people call their files, in their language. A `*` stands where a word may go on: "Kundenfragebogen"
 * is a `*fragebogen`.
 */

export const GUIDES = [
  'guide, interview questions, questions for interview*, interview script, test script, moderation script, moderator script',
  '*leitfaden, interviewfragen, gesprächsfragen, leitfragen, fragen für interviews, fragen interview, *interviewguide',
  "grille d'entretien, trame d'entretien, canevas d'entretien, questions d'entretien, questions entretien*",
  'guion, guía de entrevista*, guía entrevista*, guía de preguntas, guía de discusión, pauta de entrevista*, preguntas de entrevista*, preguntas entrevista*',
  'roteiro, guião, guia de entrevista*, guia entrevista*, perguntas da entrevista, perguntas de entrevista*, perguntas para entrevista*, perguntas entrevista*',
  "griglia di intervista, griglia intervist*, traccia focus group, traccia intervist*, traccia di intervista, traccia d'intervista, traccia dell'intervista, traccia per l'intervista, guida intervist*, guida all'intervista, guida per l'intervista, guida per le interviste, domande intervist*, domande dell'intervista, domande per l'intervista, scaletta intervist*",
  'interviewleidraad, *gespreksleidraad, topiclijst, interviewvragen, gespreksvragen',
  'intervjuguide*, intervjumall*, intervjufrågor, frågor till intervju*, samtalsguide, frågeguide, interviewspørgsmål, spørgsmål til interview*, spørgeguide, samtaleguide, intervjuspørsmål',
  '*haastattelurunko, *haastattelun runko, haastattelun kysymykset, *haastattelukysymykset, keskustelurunko',
  'scenariusz wywiad*, scenariusz rozmowy, przewodnik wywiadu, dyspozycje do wywiad*, pytania do wywiad*',
  'scénář rozhovor*, průvodce rozhovor*, scénář testování, osnova rozhovor*, otázky k rozhovor*, otázky na rozhovor*, scenár rozhovor*',
  'interjúvázlat*, interjú vázlat*, interjúkérdések, interjú kérdés*, *vezérfonal*, ghid, ghidul, întrebări interviu',
  'görüşme formu, görüşme kılavuzu, görüşme soruları, mülakat formu, mülakat soruları, röportaj soruları',
  'οδηγός συνέντευξης, οδηγός συζήτησης, ερωτήσεις συνέντευξης',
  "гайд*, план интервью, план беседы, план інтерв'ю, plan wywiadu, plan rozmowy, сценарий интервью, вопросы интервью, вопросы для интервью, вопросы к интервью, сценарій інтерв'ю, питання інтерв'ю, питання для інтерв'ю, запитання для інтерв'ю, питання до інтерв'ю",
  'دليل المقابلة, دليل مقابلة, دليل المقابلات, أسئلة المقابلة, أسئلة مقابلة, راهنمای مصاحبه, سوالات مصاحبه, מדריך ראיון, מדריך לראיון, מדריך הראיון, שאלות ראיון, שאלות לראיון, מדריך ריאיון, שאלות לריאיון',
  'インタビューガイド, ディスカッションガイド, インタビュー項目, インタビュー質問, インタビューフロー, 質問項目, 質問リスト',
  '访谈提纲, 访谈大纲, 访谈指南, 访谈问题, 采访提纲, 訪談提綱, 訪談大綱, 訪談問題, 인터뷰가이드, 인터뷰질문, 면담질문, 면담가이드, 질문가이드',
  'hướng dẫn phỏng vấn, câu hỏi phỏng vấn, kịch bản phỏng vấn, panduan wawancara, pedoman wawancara, pertanyaan wawancara',
  'साक्षात्कार मार्गदर्शिका, साक्षात्कार गाइड, साक्षात्कार प्रश्न*, แนวคำถาม, คำถามสัมภาษณ์, انٹرویو گائیڈ, انٹرویو کے سوالات, সাক্ষাৎকার নির্দেশিকা, সাক্ষাৎকারের প্রশ্ন*, mwongozo wa mahojiano, maswali ya mahojiano, հարցազրույցի ուղեցույց, հարցազրույցի հարցեր, ინტერვიუს კითხვები, ინტერვიუს გზამკვლევი, udhëzues interviste, pyetje interviste, müsahibə sualları',
  'guió, guió d’entrevista, vodič za intervju, pitanja za intervju, protokol intervjua, vodnik za intervju, vprašanja za intervju, въпроси за интервю, сценарий за интервю, intervjuukava, interviu klausimai, interviu gairės, intervijas vadlīnijas',
]

/**
 * These words only point to a questionnaire. `classifyDocument` in drop-kind.ts looks for them in
 * the titles and the first line, and `looksLikeQuestionnaire` still has to agree on the text. So
 * words as broad as `survey` can stand here: a report headed "Customer survey" that doesn't look
 * like a questionnaire just goes on to the later checks. All rows go into one pattern, whatever
 * the language of the file, so the French `enquête` is looked for together with the Dutch
 * `*enquête*`, whose stars also take in "klantenenquêtes". A new entry therefore must not mean
 * something else in another language.
 */
export const QUESTIONNAIRES = [
  'survey, system usability scale, questionnaire*, questionaire*, feedback form, *fragebogen, *fragebögen, *umfrage, *befragung, *feedbackbogen',
  'sondage*, enquête, enquête de satisfaction, cuestionario*, encuesta*, questionário*, inquérito*, pesquisa de satisfação, questionari*, sondaggi*',
  '*vragenlijst*, *enquête*, klantenonderzoek, *tevredenheidsonderzoek, *enkät, *enkäten, enkätfrågor, frågeformulär, kundundersökning, *spørgeskema*, kundeundersøgelse, *tilfredshedsundersøgelse, spørreskjema*, spørreundersøkelse*',
  '*kysely, kyselyn kysymykset, *kyselylomake, palautelomake, ankieta, kwestionariusz, dotazník*, anketa, *kérdőív*, chestionar*, sondaj, anket, anketi',
  'ερωτηματολόγιο, анкета, опрос, опросник, опитування, опитувальник, استبيان, الاستبيان, استبانة, پرسشنامه, نظرسنجی, שאלון, סקר',
  'アンケート, 質問紙, 調査票, 问卷, 問卷, 调查表, 調查表, 설문, 질문지, bảng câu hỏi, bảng hỏi, phiếu khảo sát, bảng khảo sát, kuesioner, angket, survei, soal selidik',
  'प्रश्नावली, แบบสอบถาม, แบบสำรวจ, سوالنامہ, سروے, প্রশ্নমালা, প্রশ্নপত্র, জরিপ, dodoso, hojaji, հարցաթերթիկ, հարցաթերթ, კითხვარი, გამოკითხვა, pyetësor*, прашалник, spurningalisti, sorğu, сауалнама, vraelys',
  'qüestionari*, enquesta, enquestes, upitnik*, vprašalnik*, въпросник*, анкетна карта, упитник*, küsimustik*, klausimynas, apklausa, aptauja, نظرخواهی, सर्वे',
]

/**
 * No entry has a `*`, so each form that should count is written out: `antworten` doesn't stand for
 * a compound such as "Kundenantworten". Languages that are close may still need an entry each
 * because of a letter or two, as `respostas` and `respostes` or `odpovědi` and `odpovede` do,
 * while `svar` serves Swedish, Danish and Norwegian at once. English is split over two lists:
 * `responses` is here, `answers` is in RESULTS. Code that takes only one of them knows only one of
 * these words, so look at who uses which list before moving an entry.
 */
export const ANSWERS = [
  'responses, antworten, réponses, respuestas, respostas, risposte, antwoorden, svar, vastaukset, odpowiedzi, odpovědi, odpovede, válaszok, răspunsuri, yanıtlar, cevaplar',
  'απαντήσεις, ответы, відповіді, الإجابات, إجابات, الردود, תשובות, 回答, 答卷, 응답, câu trả lời, jawaban',
  'respostes, odgovori, отговори, پاسخ‌ها, उत्तर, คำตอบ, vastused, atsakymai, atbildes',
]

/** With the answers above, they tell the outcome of a survey from its questions. */
export const RESULTS = [
  'result, results, answers, report, findings, data, export, analysis, *ergebnisse, *auswertung',
  'résultats, resultados, risultati, *resultaten, *resultat, *resultater, tulokset, wyniki, výsledky, eredmények, eredményei, rezultate, rezultatele, sonuçları, sonuçlar',
  'αποτελέσματα, результаты, результати, نتائج, תוצאות, 結果, 结果, 결과, kết quả, hasil',
  'resultats, rezultati, резултати, نتایج, परिणाम, ผลแบบสอบถาม, tulemused, rezultatai, rezultāti',
]

/** What reports call the part that plans don't have. */
export const FINDINGS_PARTS = [
  'results, findings, key findings, main findings, results and discussion, what we learned, what we found',
  'ergebnisse, erkenntnisse, zentrale ergebnisse, befunde, résultats, résultats principaux, resultados, hallazgos, principales hallazgos, risultati, resultaten, bevindingen',
  'resultat, resultater, funn, fund, tulokset, wyniki, výsledky, zjištění, zistenia, eredmények, rezultate, rezultatele, bulgular, sonuçlar, rezultati, resultats',
  'αποτελέσματα, ευρήματα, результаты, выводы, результати, висновки, резултати, النتائج, نتائج, ממצאים, תוצאות, نتایج, یافته‌ها',
  '結果, 調査結果, 结果, 調查結果, 调查结果, 主要发现, 研究结果, 결과, 조사결과, 연구결과, kết quả, kết quả nghiên cứu, hasil, hasil penelitian, temuan, ผลการวิจัย, परिणाम',
]

/** What they say in a file's name. */
export const PLANS = ['plan, brief, planul, план']

/** Above a text, a plan is only one of research where its title says so. */
export const RESEARCH_PLANS = [
  'research plan, study plan, test plan, usability plan, research brief, план исследования, план тестирования, план дослідження, план тестування, plan de recherche, plan d’étude, plan de investigación, plan de pruebas, plan badań, plan badania, plán výzkumu, plán testování, planul cercetării, *forschungsplan, *testplan, testkonzept, projektplan, studienplan, untersuchungsplan, studienkonzept, forschungskonzept, erhebungskonzept',
  "protocole de recherche, protocole d'étude, protocolo de investigación, protocollo di ricerca, plano de pesquisa, plano da pesquisa, plano de estudo, plano de investigação, plano de testes, projeto de pesquisa, piano di ricerca, piano della ricerca, piano dello studio, piano del test, piano di test",
  'onderzoeksplan, onderzoeksopzet, onderzoeksvoorstel, forskningsplan, undersökningsplan, studieplan, undersøgelsesplan, undersøkelsesplan, tutkimussuunnitelma*, testisuunnitelma, testaussuunnitelma',
  'kutatási terv*, tesztterv, vizsgálati terv, araştırma planı, çalışma planı, test planı, σχέδιο έρευνας, ερευνητικό σχέδιο, σχέδιο μελέτης',
  'خطة البحث, خطة بحث, خطة الدراسة, خطة دراسة, تוכנית מחקר, תוכנית מחקר, תוכנית המחקר, תכנית מחקר, תכנית המחקר',
  '調査計画, 調査企画, 調査設計, 研究計画, リサーチ計画, テスト計画, 研究计划, 调研计划, 研究方案, 调研方案, 测试计划, 研究計畫, 연구계획, 조사계획, 리서치계획, 테스트계획',
  'kế hoạch nghiên cứu, kế hoạch khảo sát, đề cương nghiên cứu, rencana penelitian, rencana riset, rancangan penelitian, proposal penelitian',
  'pla de recerca, pla d’estudi, nacrt istraživanja, raziskovalni načrt, طرح پژوهش, برنامه پژوهش, طرح تحقیق, शोध योजना, अनुसंधान योजना, แผนการวิจัย, แผนงานวิจัย, โครงร่างวิจัย, uurimisplaan, tyrimo planas, pētījuma plāns',
]

/**
 * Where the `*` stands depends on how a language builds its words. German puts the telling part
 * last, so `*transkript` takes in "Interviewtranskript". Italian changes the ending, so
 * `trascrizion*` stops before it and covers both "trascrizione" and "trascrizioni". Portuguese has
 * `transcrição` and `transcrições` side by side, as neither begins with the other and a star
 * behind the first would miss the second. `transcript` and `transcripts` have no star at all: with
 * one behind it, `transcript` would also take in "transcriptome", which has nothing to do with
 * talks.
 */
export const TRANSCRIPTS = [
  'transcript, transcripts, *transkript, *transkripte, *transkription, transcription*, transcripción*, transcrição, transcrições, trascrizion*, transcriptie*, transkribering*, *transskription*, transkripsjon*',
  'litterointi*, transkrypcj*, transkrypt, přepis, prepis, átirat*, leirat*, transcriere*, görüşme dökümü, transkripsiyon, απομαγνητοφώνηση, расшифровка, транскрипт, стенограмма, розшифровка, стенограма',
  'تفريغ, תמלול, 文字起こし, 書き起こし, 逐語録, 逐字稿, 녹취록, bản gỡ băng, gỡ băng, transkrip',
  'transcripció, prijepis, prepis intervjuja, транскрипция, प्रतिलेख, ถอดเทป, ถอดความ',
]

/** Who takes part, or might. */
export const PEOPLE = [
  'participantes, partecipanti, deelnemers, deltagare, deltagere, deltakere, osallistujat, uczestnicy, účastníci, résztvevők, participanți, participanti, katılımcılar, συμμετέχοντες, участники, учасники, المشاركون, משתתפים, 参加者, 受访者, 참가자, 참여자, người tham gia, peserta',
  'screener, recruit, recruits, recruiting, recruitment, recruited, participant list, participant export, participant overview, participants, teilnehmer, *teilnehmerliste, *teilnehmendenliste, *rekrutierung',
  'liste des participants, liste participants, recrutement, lista de participantes, lista participantes, reclutamiento, recrutamento, elenco partecipanti, elenco dei partecipanti, lista partecipanti, reclutamento, deelnemerslijst, deelnemerlijst',
  'deltagarlista*, rekrytering, deltagerliste*, rekruttering, osallistujalista*, lista uczestników, rekrutacja, seznam účastníků, zoznam účastníkov, résztvevők listája, résztvevői lista, lista participanților, lista participanți, katılımcı listesi',
  'λίστα συμμετεχόντων, список участников, список респондентов, список учасників, قائمة المشاركين, רשימת משתתפים, רשימת המשתתפים',
  '参加者リスト, 参加者一覧, 参加者名簿, 対象者リスト, 参与者名单, 受访者名单, 參與者名單, 受訪者名單, 참가자명단, 참여자명단, 참가자목록, danh sách người tham gia, daftar peserta',
  'llista de participants, popis sudionika, seznam udeležencev, списък на участниците, فهرست شرکت‌کنندگان, प्रतिभागी सूची, รายชื่อผู้เข้าร่วม',
]

/**
 * The Germanic and Finnish words and the Hungarian `*napló` have a star in front, as the kind of
 * diary is joined to them: "Reisetagebuch" is a `*tagebuch`. Turkish needs both `günlük` and
 * `günlüğü`, because the last consonant changes before an ending and a star behind `günlük` would
 * miss the second. Accents tell entries apart, too, as in `diario` and `diário`. Names that only
 * count days need no word from here: `ruleFor` in document-kind.ts takes "Tag 2" for a diary entry
 * by its number, unless a rule further up matches first.
 */
export const DIARIES = [
  'diary, diaries, *tagebuch, journal, diario, diário, *dagboek, *dagbok, *dagbog, *päiväkirja, dziennik, dzienniczek, deník, denník, *napló, jurnal, günlük, günlüğü, ημερολόγιο, дневник, щоденник',
  'يوميات, יומן, 日記, 日记, 日志, 日誌, 일기, 일지, nhật ký, buku harian',
]

/**
 * Words that say too little alone are listed only as part of a phrase: neither "customer" nor
 * "service" is an entry, but `customer service` is, and so are `service client` and `atención al
 * cliente`. A space counts as part of the entry, which is why both `help desk` and `helpdesk` are
 * here. Without a star, singular and plural need an entry each, as `complaint` and `complaints`
 * have. The German compounds do have one in front, so `*beschwerden` also covers
 * "Kundenbeschwerden". Polish, Czech and Slovak differ by a letter or so in `reklamacje`,
 * `reklamace` and `reklamácie`, and each is spelled out.
 */
export const SUPPORT_TICKETS = [
  'ticket, tickets, support, zendesk, intercom, freshdesk, help desk, helpdesk, complaint, complaints, customer service, kundendienst, *kundenanfragen, *beschwerden, *reklamationen',
  'réclamations, service client, quejas, reclamaciones, atención al cliente, reclamações, atendimento ao cliente, reclami, assistenza clienti, klachten, klantenservice, klagomål, kundtjänst, klager, kundeservice, valitukset, asiakaspalvelu',
  'reklamacje, skargi, obsługa klienta, reklamace, stížnosti, reklamácie, panaszok, ügyfélszolgálat, reclamații, şikayetler, müşteri hizmetleri, παράπονα, жалобы, обращения, скарги, звернення, شكاوى, خدمة العملاء, תלונות',
  'お問い合わせ, 問い合わせ, クレーム, 客服, 投诉, 投訴, 고객센터, 문의내역, 불만접수, khiếu nại, keluhan',
]

/**
 * "Interview" alone doesn't say who was asked, so it only counts here together with a role, as in
 * `exec interview` or `management interview`. GUIDES has phrases with "interview" as well, such as
 * `interview script`, so a name like "Management interview script" fits both lists, and what it
 * becomes depends on which one is tried first. The star in `стейкхолдер*` leaves room for Russian
 * endings, as in "стейкхолдеры" and "стейкхолдеров"; the other entries stand for just the form
 * that is written. A single row is still an array, so that it can be spread like the longer lists.
 */
export const STAKEHOLDERS = [
  'stakeholder, stakeholders, exec interview, executive interview, management interview, parties prenantes, partes interesadas, partes interessadas, interesariusze, стейкхолдер*, ステークホルダー, 利益相关者, 이해관계자',
]

/**
 * A star belongs to its own entry only: `*notizen` takes in "Gesprächsnotizen", while `notiz` is
 * just that word. This matters most for `protokoll`, which has none. Related words mean other
 * kinds elsewhere: `protokol intervjua` is in GUIDES, and `protocole de recherche` in
 * RESEARCH_PLANS. So only the compounds named here, `gesprächsprotokoll` and
 * `*beobachtungsprotokoll`, count besides the plain word. Files can be field notes without any of
 * these words: `documentKind` falls back to that kind when neither name nor headings match a rule,
 * but the name has a participant's code, as `p7.docx` does.
 */
export const FIELD_NOTES = [
  'field note, field notes, fieldnote, fieldnotes, observation, observations, note, notes, debrief, notiz, *notizen, protokoll, *mitschrift, gesprächsprotokoll, beobachtung, *beobachtungen, *beobachtungsprotokoll',
  'compte rendu, notas, apuntes, observación, observaciones, anotações, observação, observações, appunti, osservazion*, notitie, *notities, *aantekeningen, observatie, observaties',
  '*anteckningar, *anteckning, observationer, iakttagelser, *noter, *notater, referat, *verslag, zápis, observasjoner, *muistiinpanot, havainnot, notatk*, obserwacj*, poznámky, pozorování, *jegyzet, *jegyzetek, feljegyzés*, megfigyelés*, notițe, observații',
  'notlar, notları, gözlem*, σημειώσεις, παρατηρήσεις, заметки, наблюдени*, нотатки, спостереження, ملاحظات, הערות, רשימות שדה, תצפית, תצפיות',
  'メモ, 議事録, フィールドノート, 観察記録, 観察メモ, 笔记, 筆記, 田野笔记, 观察记录, 觀察記錄, 메모, 현장노트, 관찰기록, 관찰일지, 현장일지, סיכום ראיון, ghi chú, ghi chép, quan sát, catatan, pengamatan',
  'apunts, observacions, bilješke, beleške, zapiski, opažanja, pozorovania, бележки, наблюдения, белешке, یادداشت*, टिप्पणियाँ, บันทึกภาคสนาม, บันทึกการสังเกต, märkmed, užrašai, piezīmes',
]

/**
 * `bericht` has no star, and the German compounds that count are named one by one:
 * "Marktforschungsbericht" fits `*forschungsbericht`, but "Besuchsbericht", which tells of a
 * visit, fits nothing here. `*rapport` is wider and takes any word before it. `report` is in
 * RESULTS as well, so the word alone doesn't settle whether a file is about a survey's outcome.
 * Where an ending changes the word itself, both forms are listed, as in `concurență` and
 * `concurenței`. PDFs and web pages don't depend on this list: `documentKind` makes them desk
 * research when names, headings and participant codes have told nothing.
 */
export const DESK_RESEARCH = [
  'desk research, report, reports, article, articles, competitor, competitors, competitive, market research, market analysis, market study, market overview, analytics, benchmark, benchmarks, white paper, whitepaper, literature, secondary research, trend, trends',
  'bericht, *forschungsbericht, *abschlussbericht, *ergebnisbericht, artikel, *marktanalyse, *marktstudie, wettbewerbsanalyse, konkurrenzanalyse, literatur, *rapport, *rapporten, synthèse*, étude de marché, concurrence, concurrentiel*',
  'informe, artículo, estudio de mercado, competencia, relatório, artigo, estudo de mercado, concorrência, relazione, articolo, rapporto, ricerca di mercato, concorrenza, concorrenti, marktonderzoek, concurrentieanalyse, marknadsanalys, markedsanalyse, konkurrentanalys*',
  '*raportti, artikkeli, kilpailija-analyysi, raport*, artykuł, analiza rynku, konkurencj*, zpráva, konkurence, článek, článok, správa, *jelentés, cikk, piackutatás, versenytárs*, articol, concurență, concurenței, rapor, raporu, makale, rakip, rakipler, ανταγωνισμ*, έκθεση, άρθρο',
  'отчет, статья, исследование рынка, конкурент*, звіт, стаття, تقرير, التقرير, مقال, مقالة, דוח, דו"ח, מאמר, מתחרים, المنافسين, 競合, 竞品, 競品, 경쟁사, đối thủ, pesaing, 報告書, レポート, 記事, 市場調査, 报告, 報告, 文章, 市场分析, 보고서, 리포트, 기사, 시장조사, báo cáo, bài báo, laporan, artikel',
  'izvještaj, izveštaj, poročilo, članak, доклад, گزارش, مقاله, रिपोर्ट, लेख, รายงาน, บทความ, aruanne, ataskaita, ziņojums',
]

/** What lists of people tell beside names and addresses. */
export const FACTS_ABOUT_PEOPLE = [
  'alter, geschlecht, ort, wohnort, stadt, land, beruf, firma, unternehmen, rolle, verfügbarkeit, einwilligung, âge, sexe, genre, ville, pays, profession, métier, entreprise, société, disponibilité',
  'edad, sexo, género, ciudad, país, profesión, empresa, disponibilidad, idade, gênero, cidade, profissão, disponibilidade, età, sesso, genere, città, paese, professione, azienda, disponibilità',
  'leeftijd, geslacht, woonplaats, plaats, stad, beroep, bedrijf, beschikbaarheid, ålder, kön, ort, bostadsort, yrke, företag, alder, køn, by, erhverv, virksomhed, kjønn, bosted, bedrift',
  'ikä, sukupuoli, kaupunki, kotikunta, ammatti, yritys, wiek, płeć, miasto, miejscowość, zawód, věk, pohlaví, město, povolání, kor, életkor, nem, város, foglalkozás, cég, vârstă, sex, oraș, profesie, ocupație',
  'yaş, cinsiyet, şehir, meslek, şirket, ηλικία, φύλο, πόλη, επάγγελμα, εταιρεία, возраст, пол, город, профессия, компания, вік, стать, місто, професія, компанія',
  'العمر, الجنس, المدينة, المهنة, الشركة, גיל, מין, עיר, מקצוע, חברה, 年齢, 性別, 市区町村, 都道府県, 職業, 会社名, 年龄, 年齡, 性别, 城市, 职业, 公司',
  '나이, 연령, 성별, 도시, 거주지, 직업, 회사, tuổi, giới tính, thành phố, nghề nghiệp, công ty, usia, umur, jenis kelamin, kota, pekerjaan, perusahaan',
]

/** What forms write above the times of their answers. */
export const TIMESTAMPS = [
  'zeitstempel, horodateur, marca temporal, carimbo de data/hora, informazioni cronologiche, tijdstempel, tidsstämpel, tidsstempel, aikaleima, sygnatura czasowa, časová značka, időbélyeg, zaman damgası',
  'χρονική σήμανση, отметка времени, позначка часу, طابع زمني, חותמת זמן, タイムスタンプ, 时间戳记, 時間戳記, 타임스탬프, dấu thời gian, stempel waktu',
]
