/**
 * What people write before a colon in notes, reports, guides and profiles. Below such labels nobody
 * speaks, even where they ask something. "Question" and "Answer" aren't here: some interviews have them.
 */
const LABELS = new Set(
  [
    `observation, observations, idea, quote, note, notes, comment, remark, decision, agreement, action, task, to do, todo, next step,
  next steps, topic, goal, aim, probe, prompt, material, materials, finding, insight, recommendation, advice, problem, issue,
  pain point, solution, risk, reason, result, outcome, summary, conclusion, hypothesis, assumption, context, example,
  strength, weakness, opportunity, need, tip, warning, impact, severity, evidence`,
    `beobachtung, beobachtungen, idee, zitat, notiz, notizen, hinweis, anmerkung, kommentar, beschluss, entscheidung, aufgabe, maßnahme,
  nächster schritt, thema, ziel, nachfrage, material, erkenntnis, befund, empfehlung, problem, lösung, risiko, grund, ergebnis,
  fazit, zusammenfassung, hypothese, annahme, kontext, beispiel, stärke, schwäche, chance, bedarf, tipp, folge`,
    `observation, idée, citation, remarque, note, commentaire, décision, accord, à faire, action, tâche, sujet, thème, objectif, relance,
  matériel, constat, recommandation, problème, solution, risque, raison, résultat, conclusion, résumé, hypothèse, contexte,
  exemple, force, faiblesse, besoin, conseil`,
    `observación, idea, cita, nota, comentario, decisión, acuerdo, tarea, acción, tema, objetivo, sondeo, material, hallazgo, recomendación,
  problema, solución, riesgo, motivo, resultado, conclusión, resumen, hipótesis, contexto, ejemplo, necesidad, consejo`,
    `observação, ideia, citação, nota, comentário, decisão, acordo, tarefa, ação, tema, objetivo, aprofundar, achado, recomendação, problema,
  solução, risco, motivo, resultado, conclusão, resumo, hipótese, contexto, exemplo, necessidade, dica`,
    `osservazione, idea, citazione, nota, commento, decisione, accordo, da fare, compito, azione, tema, obiettivo, approfondimento, materiale,
  scoperta, raccomandazione, problema, soluzione, rischio, motivo, risultato, conclusione, ipotesi, contesto, esempio, bisogno`,
    `observatie, idee, citaat, notitie, let op, opmerking, besluit, actie, taak, onderwerp, doel, doorvragen, materiaal, bevinding,
  inzicht, aanbeveling, probleem, oplossing, risico, reden, resultaat, conclusie, samenvatting, hypothese, voorbeeld, behoefte`,
    `obserwacja, pomysł, cytat, notatka, uwaga, komentarz, decyzja, zadanie, temat, cel, dopytanie, materiały, wniosek, rekomendacja,
  problem, rozwiązanie, ryzyko, powód, wynik, podsumowanie, hipoteza, kontekst, przykład, potrzeba`,
    `iakttagelse, observation, idé, citat, obs, anteckning, kommentar, beslut, att göra, uppgift, ämne, mål, följdfråga, insikt,
  rekommendation, problem, lösning, risk, orsak, resultat, slutsats, sammanfattning, exempel, behov, observasjon, beslutning,
  vedtak, oppgave, tema, løsning, anbefaling, mål, opgave, emne, iagttagelse, havainto, ajatus, lainaus, päätös, tehtävä, aihe, tavoite`,
    `gözlem, fikir, alıntı, not, yorum, karar, yapılacak, görev, konu, amaç, derinleştirme, malzeme, bulgu, öneri, sorun, çözüm, risk,
  neden, sonuç, özet, varsayım, örnek, ihtiyaç`,
    `наблюдение, идея, цитата, заметка, примечание, комментарий, решение, задача, тема, цель, уточнение, материалы, вывод,
  рекомендация, проблема, риск, причина, результат, итог, гипотеза, контекст, пример, потребность, спостереження, ідея, рішення,
  завдання, мета, примітка, висновок`,
    `pozorování, nápad, citát, poznámka, komentář, rozhodnutí, úkol, téma, cíl, doptat se, materiál, zjištění, doporučení, problém,
  řešení, riziko, důvod, výsledek, závěr, shrnutí, hypotéza, příklad, potřeba, megfigyelés, ötlet, idézet, döntés, feladat,
  téma, cél, probléma, megoldás, observație, idee, citat, decizie, sarcină, temă, scop, problemă, soluție`,
    `παρατήρηση, ιδέα, σημείωση, απόφαση, θέμα, στόχος, πρόβλημα, λύση, συμπέρασμα, מסקנה, תצפית, רעיון, ציטוט, הערה, החלטה, משימה,
  נושא, מטרה, בעיה, פתרון`,
    `مشاهدة, ملاحظة, فكرة, اقتباس, تعليق, القرار, قرار, مهمة, الموضوع, موضوع, الهدف, هدف, المواد, نتيجة, توصية, مشكلة, المشكلة, حل,
  الحل, سبب, خلاصة, مثال`,
    `quan sát, ý tưởng, trích dẫn, lưu ý, ghi chú, nhận xét, quyết định, việc cần làm, chủ đề, mục tiêu, hỏi thêm, tài liệu, phát hiện,
  đề xuất, vấn đề, giải pháp, lý do, kết quả, kết luận, pengamatan, gagasan, ide, kutipan, catatan, komentar, keputusan, tugas,
  topik, tujuan, pendalaman, bahan, temuan, saran, rekomendasi, masalah, solusi, alasan, hasil, kesimpulan, contoh`,
    `観察, アイデア, 引用, 注意, メモ, コメント, 決定事項, 決定, 宿題, 課題, 議題, 目的, 深掘り, 資料, 発見, 気づき, 提案, 問題, 解決策, 理由, 結果, 結論, 仮説, 例,
  观察, 觀察, 想法, 备注, 備註, 评论, 决定, 決定, 待办, 待辦, 议题, 議題, 目标, 目標, 追问, 追問, 材料, 发现, 發現, 建议, 建議, 问题, 問題, 解决方案, 原因, 结果,
  结论, 结語, 假设, 例子, 관찰, 아이디어, 인용, 참고, 메모, 의견, 결정, 할 일, 과제, 안건, 목표, 추가 질문, 자료, 발견, 제안, 문제, 해결책, 이유, 결과, 결론,
  가설, 예시`,
    `अवलोकन, विचार, उद्धरण, टिप्पणी, निर्णय, कार्य, विषय, लक्ष्य, समस्या, समाधान, कारण, परिणाम, निष्कर्ष, सुझाव, उदाहरण,
  ข้อสังเกต, แนวคิด, คำพูด, หมายเหตุ, ความคิดเห็น, มติ, การตัดสินใจ, งาน, หัวข้อ, เป้าหมาย, ปัญหา, วิธีแก้, สาเหตุ, ผลลัพธ์, สรุป, ข้อเสนอแนะ,
  مشاهده, ایده, نقل قول, یادداشت, نظر, تصمیم, وظیفه, هدف, مشکل, راه حل, دلیل, نتیجه, پیشنهاد`,
  ].flatMap((labels) => labels.split(/,\s+/)),
)

/** Whether at least half of those who seem to speak are labels of notes: `Idea`, `Idea 2`. */
export const areLabels = (speakers: Iterable<string | null>): boolean => {
  // The labels above are in lower case and without numbers, so each name is brought to the same
  // form before it is looked up: `Idea 2` becomes `idea`, and so does `IDEA12`, as the blank
  // before the number may be missing. Only a number at the very end goes. A code such as `P3`
  // becomes `p`, which is no label, and a missing name or one of digits alone becomes an empty
  // text, which isn't in the set either. What is left has to equal a whole entry: `next step` is
  // found, `my next step` isn't.
  const names = [...speakers].map((name) => (name ?? '').toLowerCase().replace(/\s*\p{N}+$/u, ''))
  // Doubling the matches keeps the half exact for odd counts: of three names two have to be
  // labels, as 1 * 2 is less than 3, while of two names one is enough. So a talk between two is
  // refused as soon as one of them is called `Note`. Names count as often as they are given:
  // callers that pass a set weigh each name once, however often it speaks, but `Idea 1` and `Idea
  // 2` are still two. With no names at all the answer is true, as 0 >= 0, so a caller has to
  // settle that case before it asks.
  return names.filter((name) => LABELS.has(name)).length * 2 >= names.length
}
