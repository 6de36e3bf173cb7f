/**
 * How people ask for a number of things or times, in each language. Many have the same word for "how
 * satisfied", so it counts only where a thing stands behind it, or where its form tells.
 */
export const ASKS_HOW_MANY = new RegExp(
  [
    'how many|number of|wie ?(?:viele?|oft)|anzahl|combien|nombre d|cu[aá]nt[oa]s|(?<!\\p{L})n[úu]mero d[eio] \\p{L}+s(?!\\p{L})|quant[ie](?!\\p{L})|quant[oa]s|hoeveel|hoe vaak|aantal',
    'hur många|hur ofta|hvor (?:mange|ofte)|antal|monta(?:ko)?(?!\\p{L})|lukumäärä|kerrat(?!\\p{L})|(?<!\\p{L})(?:ile|liczba|kolik(?:rát)?|koľko(?:krát)?|počet|hány(?:szor)?|câ[tț][ei]|număr(?:ul)?)(?!\\p{L})|száma',
    'kaç|sayısı|πόσ(?:α|ες|οι|ους|ων)(?!\\p{L})|αριθμός|сколько|количество|число|скільки|кількість',
    '(?<!\\p{L})(?:koliko|колко|колико)(?:krat| (?:put|krat|dan|sat|osob|ljud|djec|dec|ste put|пъти|души|деца|дни|час|пута|дана|људи|особа))|kiek kart|cik rei|mitu (?:korda)?|quantes?|(?<!\\p{L})(?:broj|број|število|брой|skaičius|skaits|arv)(?!\\p{L})(?! (?:tele|теле|mobi|kuć|račun))|numero di \\p{L}+[ei](?!\\p{L})',
    '何(?:人|回|台|匹|個|本|冊|杯)|人数|回数|[几幾][个個位次杯]|多少|数量|數量|次[数數]|몇(?! ?점)|횟수',
    '(?<!se)berapa (?!puas|setuju|nilai|skor)|jumlah|bao nhiêu(?! điểm)|(?<!\\p{L})mấy (?!điểm)|số (?:lần|người|lượng)|กี่(?! ?คะแนน)|จำนวน|कितनी बार|कितने (?!संतुष्ट|सहमत|खुश|संभावित)|संख्या',
    '(?<!\\p{L})(?:كم|چند|تعداد|عدد)(?!\\p{L})|(?<!עד )כמה(?! \\p{L}+ה? (?:את|אתה) מרוצ)|מספר ה?\\p{L}+(?:ים|ות)(?!\\p{L})',
  ].join('|'),
  'iu',
)

/** None of what is counted, or at no time. */
export const SAYS_NONE = new RegExp(
  `^(?:${[
    'never|none?|not once|not a single time|nie|nein|keine?|kein(?:mal|es?|er)|kein einziges mal|jamais|non|aucune?(?: fois)?|nunca|ningun[oa]|ningún|ninguna vez|mai|nessun[oa]?(?: volta)?',
    'nenhuma?(?: vez)?|não|nooit|nee|geen(?: enkele keer)?|nul|aldrig?|nej|nei|ing[ae]n|inte en enda gång|ei(?: koskaan| lainkaan| kertaakaan| yhtään)?',
    'nigdy|brak|żadn(?:ych|ego|e)|ani (?:razu|jednou|jeden|raz|krát)|nikdy|žádn(?:ý|á|é)|žiadn[ey]|soha|nem|nincs|egy(?:szer)? sem|niciodată|nu|niciun(?:ul|a)?|nici o dată',
    'hiç|hayır|yok|hiç gelmedim|никогда|нет|ни разу|ніколи|ні|немає|жодного(?: разу)?|ποτέ|όχι|κανένα[ςν]?|καμία(?: φορά)?|nijedn(?:om|o|a)|nikad[a]?|нито веднъж|никога|nė karto|ne reizi|nevienu reizi|nē|nijedan?put|ниједном|nikoli|niti enkrat|nobenkrat|cap(?: vegada)?|mitte kordagi',
    'なし|一度もない|没有|从不|没来过|沒來過|沒有|從不|一次也没有|无|없음|전혀|한 번도 없음|أبدا|لا|ولا مرة|لا شيء|אף פעם(?: לא)?|אין|אף אחד|هیچ(?: ?بار| وقت)?|هرگز',
    'belum pernah|tidak pernah|tidak ada|chưa lần nào|chưa bao giờ|không(?: lần nào| có)?|ไม่เคย(?:มา)?|ไม่มี|कभी नहीं|एक बार भी नहीं|कोई नहीं',
  ].join('|')})$`,
  'u',
)
