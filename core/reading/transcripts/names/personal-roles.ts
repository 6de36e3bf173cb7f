/** Who comes in for a moment is often called by what they are. In Vietnamese, that has two words. */
export const PERSONAL_ROLES = [
  // Who asks, and who answers
  `interviewer respondent interviewee user tester interviewerin moderatorin forscher forscherin befragte befragter
  teilnehmer teilnehmerin onderzoeker deelnemer respondente enquêteur enquêtrice animateur animatrice intervieweur
  participante entrevistador entrevistadora moderador moderadora entrevistado entrevistada investigadora pesquisadora
  intervistatore intervistatrice moderatore moderatrice partecipante intervistato intervistata badacz badaczka ankieter
  moderatorka uczestnik uczestniczka tazatel tazatelka moderátor moderátorka účastník účastnice intervjuare intervjuer
  forskare forsker deltagare deltager deltaker haastattelija tutkija osallistuja görüşmeci araştırmacı moderatör katılımcı
  интервьюер исследователь модератор участник участница інтерв'юер дослідник учасник учасниця συντονιστής ερευνητής
  συνεντευκτής συμμετέχων pewawancara peneliti partisipan インタビュアー 聞き手 司会 調査者 調査員 回答者 参加者 話し手 访谈者 訪談者 采访者
  主持人 研究员 研究員 受访者 受訪者 参与者 면접자 면담자 진행자 연구원 참가자 참여자 응답자 المحاور الباحث المشارك מראיין מראיינת משתתף משתתפת`,
  `chercheur chercheuse enquêté enquêtée interviewé interviewée informante pesquisador ricercatore ricercatrice rispondente
  gespreksleider prowadzący prowadząca samtalsledare informant görüşülen респондент респондентка ведущий ведущая モデレーター
  采访人 연구자 인터뷰어 المحاورة الباحثة المشاركة المستجيب výzkumník výzkumnice người_phỏng_vấn người_trả_lời người_tham_gia
  narasumber responden peserta proband probandin`,
  `speaker sprecher sprecherin locuteur locutrice orador oradora falante locutor locutora hablante oratore parlante spreker talare taler puhuja mówca
  mluvčí beszélő vorbitor konuşmacı ομιλητής спикер спікер говорящий المتحدث דובר דוברת گوینده वक्ता 話者 说话人 說話人
  发言人 참석자 화자 người_nói pembicara person persona personne persoon osoba`,
  `anketar anketář dotazovaný dotazovaná respondentka invitada invitado convidado convidada ospite
  gæst vieras haastateltava moderaattori møteleder mødeleder mötesledare kérdező kutató résztvevő
  válaszadó vendég riporter interjúalany interjúkészítő intervievatoare intervievator cercetător
  cercetătoare respondentă invitat invitată participantă konuk görüşülen_kişi ερευνήτρια ερωτώμενη
  ερωτώμενος καλεσμένος καλεσμένη συνεντεύκτρια гостья гість гостя гостинка інтерв'юерка дослідниця
  опитувана المنسقة المنسق مدير_الجلسة مديرة_الجلسة الضيف الضيفة חוקר חוקרת מנחה מרואיין מרואיינת אורח אורחת مصاحبه‌گر
  مصاحبه‌کننده مصاحبه‌شونده پژوهشگر مجری شرکت‌کننده پاسخگو پاسخ‌دهنده مهمان साक्षात्कारकर्ता
  शोधकर्ता संचालक प्रतिभागी उत्तरदाता मेहमान সাক্ষাৎকারগ্রহীতা গবেষক সঞ্চালক অংশগ্রহণকারী উত্তরদাতা 嘉宾 嘉賓 来宾 來賓 ゲスト 게스트 nghiên_cứu_viên điều_phối_viên
  khách_mời tamu prowadzący_rozmowę ผู้สัมภาษณ์ ผู้ให้สัมภาษณ์ ผู้เข้าร่วม ผู้ดำเนินรายการ
  นักวิจัย ผู้พูด`,
  `partner husband wife man woman mother father mum mom dad son daughter child kid brother sister grandmother
  grandfather colleague coworker neighbour neighbor friend observer nurse doctor waiter waitress receptionist secretary
  assistant manager boss customer guest visitor teacher student translator interpreter driver cashier technician
  everyone everybody all both voice unknown someone host interviewer moderator researcher facilitator participant`,
  `mann frau ehemann ehefrau mutter vater sohn tochter kind bruder schwester oma opa kollege kollegin nachbar nachbarin
  freund freundin partnerin beobachter beobachterin arzt ärztin pfleger pflegerin kellner kellnerin bedienung sekretärin
  assistentin chef chefin kunde kundin gast lehrer lehrerin dolmetscher dolmetscherin fahrer verkäufer verkäuferin
  alle beide stimme unbekannt jemand moderation`,
  `man vrouw echtgenoot echtgenote moeder vader zoon dochter kind broer zus oma opa collega buurman buurvrouw vriend
  vriendin arts verpleegkundige verpleegster ober serveerster receptioniste secretaresse assistent baas klant gast tolk
  allen iedereen onbekend`,
  `mari femme homme mère père maman papa fils fille enfant frère sœur soeur collègue voisin voisine ami amie
  observateur observatrice infirmier infirmière médecin serveur serveuse secrétaire assistante patron patronne client
  cliente invité invitée professeur interprète tous inconnu inconnue voix`,
  `marido esposo esposa mujer hombre madre padre mamá papá hijo hija niño niña hermano hermana colega compañero
  compañera vecino vecina amigo amiga observador observadora enfermero enfermera médico médica camarero camarera mesero
  mesera recepcionista secretaria secretario asistente jefe jefa cliente clienta profesor profesora intérprete todos todas
  desconocido voz`,
  `mulher homem mãe pai filho filha criança irmão irmã vizinho vizinha enfermeiro enfermeira garçom garçonete empregado
  empregada rececionista secretária chefe professora ambos desconhecida marito moglie uomo donna madre padre figlio figlia
  bambino bambina fratello sorella collega vicino vicina amico amica osservatore infermiere infermiera medico cameriere
  cameriera segretaria segretario assistente capo insegnante tutti sconosciuto voce`,
  `make maken maka make man kvinna kvinne kvinde mamma pappa mor far son dotter datter barn bror syster søster kollega
  granne nabo vän ven venn läkare lege læge sjuksköterska sykepleier sygeplejerske servitör servitris kelner tjener
  chef sjef kund kunde gäst gjest alla alle okänd ukjent aviomies vaimo mies nainen äiti isä poika tytär lapsi kollega
  naapuri ystävä lääkäri sairaanhoitaja hoitaja tarjoilija sihteeri asiakas kaikki`,
  `mąż żona mężczyzna kobieta matka mama ojciec tata syn córka dziecko brat siostra kolega koleżanka sąsiad sąsiadka
  lekarz lekarka pielęgniarka kelner kelnerka recepcjonistka sekretarka szef klient klientka gość wszyscy manžel manželka
  muž žena matka otec syn dcera dítě bratr sestra kolegyně soused sousedka přítel lékař lékařka číšník servírka recepční
  sekretářka šéf zákazník všichni muž férj feleség anya apa fiú lány orvos nővér pincér soț soție mamă tată asistentă`,
  `eşi koca karı kadın adam anne baba oğlu kızı çocuk kardeş komşu arkadaş doktor hemşire garson sekreter müdür müşteri
  herkes suami istri ibu bapak ayah anak kakak adik teman tetangga dokter perawat pelayan sekretaris semua chồng vợ mẹ bố y_tá bác_sĩ phục_vụ
  lễ_tân thu_ngân nhân_viên khách_hàng đồng_nghiệp hàng_xóm`,
  `муж жена мужчина женщина мать мама отец папа сын дочь ребёнок брат сестра коллега сосед соседка друг подруга врач
  медсестра официант официантка секретарь начальник клиент клиентка гость все чоловік дружина жінка мати тато син дочка
  дитина колега сусід сусідка лікар офіціант офіціантка клієнт усі`,
  `σύζυγος άντρας γυναίκα μητέρα μαμά πατέρας γιος κόρη παιδί αδελφός αδελφή συνάδελφος γείτονας φίλος φίλη γιατρός
  νοσοκόμα νοσηλεύτρια σερβιτόρος σερβιτόρα γραμματέας πελάτης όλοι`,
  `الزوج الزوجة زوج زوجة الأم الأب الابن الابنة رجل امرأة الزميل الزميلة الجار الطبيب الطبيبة الممرض الممرضة النادل
  السكرتيرة المدير العميل الجميع בעל אישה גבר אמא אבא בן בת ילד ילדה אח אחות חבר חברה שכן שכנה רופא רופאה מלצר מלצרית
  מזכירה מנהל לקוח כולם`,
  `पति पत्नी माँ पिता बेटा बेटी भाई बहन दोस्त पड़ोसी डॉक्टर नर्स वेटर ग्राहक सब`,
  `夫 妻 母 父 息子 娘 子ども 兄 弟 姉 妹 ご主人 奥さん 奥様 同僚 友人 友達 隣人 医師 看護師 店員 受付 秘書 上司 店長 部長 課長 係長 社長 客 お客様 先生 通訳 全員
  丈夫 妻子 太太 先生 妈妈 媽媽 爸爸 儿子 兒子 女儿 女兒 孩子 同事 朋友 邻居 鄰居 医生 醫生 护士 護士 服务员 服務員 店员 前台 秘书 老板 老闆 顾客
  客人 老师 老師 翻译 大家 남편 아내 엄마 어머니 아빠 아버지 아들 딸 아이 형 누나 언니 오빠 동생 동료 친구 이웃 의사 간호사 종업원 점원 직원 비서 사장님
  손님 선생님 통역 모두`,
]

/** In capital letters they stand in court files. */
export const TITLES = `mr mrs ms miss sir madam dr prof professor herr frau hr fr mevr dhr monsieur madame m mme mlle sr sra srta señor
  señora don doña dona captain senhor senhora signor signora sig pan pani pán paní bay hanım bapak ibu anh chị د أ م`

/** Before a name: `Pak Joko`, `Tante Emma`, `Ing. Kučera`, `أم يوسف`. Alone, most are words. */
export const ADDRESSES = `mas mbak pak bu om tante kak wak bang em cô ông bà bác chú cậu dì thầy ing dott avv inż mevrouw meneer fru fröken mgr rndr mudr judr dhr mw
  oma opa onkel tante oom tía tío abuela abuelo tia tio seu nonna nonno zia zio mamie papi papy tonton babcia dziadek ciocia wujek
  babička děda teta strejda farmor farfar mormor morfar moster faster баба бабушка дед дедушка тётя тетя дядя أم أبو الحاج الحاجة
  الأستاذ الأستاذة الدكتور الدكتورة`
