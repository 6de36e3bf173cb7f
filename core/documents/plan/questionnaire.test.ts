/*
 * Pins down how pasted questionnaires become Markdown, by running whole texts through
 * questionnaireMarkdown and comparing the result with literal strings. Most of the work is one
 * table of named cases, which goes through a small wrapper that drops the default title so that a
 * case shows little but its questions. The tests below the table call the converter directly,
 * because there the title, an untouched text or the time taken is what matters. The last one tests
 * deeper, the helper that moves headings down, by itself. The tests share no state that changes,
 * so their order does not matter.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../test/cpu-time'
import { deeper } from '../model/markdown-lines'
import { questionnaireMarkdown } from './questionnaire'

/**
 * Gives the title "Checkout" and takes the heading made from it off again, so that the cases need
 * not repeat it. The pattern is a string, so replace removes its first occurrence at most and
 * leaves a text without it as it is. That is why a case whose text brings its own title still
 * shows one: "Form" above its parts comes out as "# Form". The wording and the two newlines must
 * match the converter's heading exactly; if that heading changes, this line has to change with it,
 * or the cases without a title of their own fail together.
 */
const convert = (text: string) =>
  questionnaireMarkdown(text, 'Checkout').replace('# Checkout: survey questions\n\n', '')

// A row holds the case's name, the pasted text and the whole Markdown expected. Rows that look
// alike differ in the one thing that decides the type. "3 (Easy), 2 (So-so), 1 (Hard)" has
// neighbours that differ by 1, so it is a scale 1–3 although it counts down, and its options stay
// listed because the middle one has a label. "1 = Hard, 2, 3, 4, 5 = Easy" has labels at its ends
// alone, so no list follows. "1 Admin, 2 Member, 3 Guest" has labels behind bare numbers and is a
// single choice. The rules are those of scaleOf.
test.each([
  [
    'several answers',
    '3. Which do you use? (Select all that apply)\n☐ Mail\n\\[ \\] Chat\n( ) Phone\n☒ None',
    '### Which do you use? (Select all that apply)\n\nType: multiple choice\n\n- Mail\n- Chat\n- Phone\n- None\n',
  ],
  [
    'round bullets copied out of a Word file',
    '1. ¿Qué usa? (Puede marcar varias)\no Correo\no Chat',
    '### ¿Qué usa? (Puede marcar varias)\n\nType: multiple choice\n\n- Correo\n- Chat\n',
  ],
  [
    'answers that nothing marks',
    'F1: Wie alt?\n\nUnter 18\n\n18 bis 34\n\nF2. Womit zahlen Sie?\n\n(Bitte nur eine Antwort)\n\nBar\n\nKarte\n\nDanke für alles.',
    '### Wie alt?\n\nType: single choice\n\n- Unter 18\n- 18 bis 34\n\n### Womit zahlen Sie?\n\nType: single choice\n\n- Bar\n- Karte\n\n(Bitte nur eine Antwort)\n\nDanke für alles.\n',
  ],
  [
    'statements that share their answers',
    'It is easy.\n\n- No\n- So-so\n- Yes\n\nIt is quick.\n\nNo\n\nSo-so\n\nYes\n\n年齢を教えてください。\n\n이유를 적어 주세요.',
    '### It is easy.\n\nType: single choice\n\n- No\n- So-so\n- Yes\n\n### It is quick.\n\nType: single choice\n\n- No\n- So-so\n- Yes\n\n### 年齢を教えてください。\n\n### 이유를 적어 주세요.\n',
  ],
  [
    'parts of a plain text',
    'Your day\n\nIt is easy.\n\nNever\n\nNo\n\nSo-so\n\nYes\n\nYour shop\n\nIt is quick.\n\nNever\n\nNo\n\nSo-so\n\nYes\n\nWhy?\n____\n\nAt last\n\nWho?\n\nYou\n\nMe\n\nHow?\n\nYou\n\nMe\n\nUs',
    '## Your day\n\n### It is easy.\n\nType: single choice\n\n- Never\n- No\n- So-so\n- Yes\n\n## Your shop\n\n### It is quick.\n\nType: single choice\n\n- Never\n- No\n- So-so\n- Yes\n\n### Why?\n\nType: open\n\n## At last\n\n### Who?\n\nType: single choice\n\n- You\n- Me\n\n### How?\n\nType: single choice\n\n- You\n- Me\n- Us\n',
  ],
  [
    'what survey services write',
    'Q1 Which?\n\n▢ Mail\n\n▢ Chat\n\nB2. Bitte bewerten Sie:\n\n|  | nein | ja |\n| --- | --- | --- |\n| Es hilft. | o | o |\n| Es eilt. | o | o |\n\nHow easy?\nhard\n1\n2\n3\neasy',
    '### Which?\n\nType: single choice\n\n- Mail\n- Chat\n\n### Bitte bewerten Sie:\n\nType: single choice\n\n- nein\n- ja\n\n|  | nein | ja |\n| --- | --- | --- |\n| Es hilft. | o | o |\n| Es eilt. | o | o |\n\n### How easy?\n\nType: scale 1–3 (1 = hard, 3 = easy)\n',
  ],
  [
    'statements to rate',
    'How easy?\n\n|  | 1 (hard) | 2 | 3 (easy) |\n| --- | --- | --- | --- |\n| Paying | O | O | O |\n| Signing in | ○ | ○ | ○ |',
    '### How easy?\n\nType: scale 1–3 (1 = hard, 3 = easy)\n\n|  | 1 (hard) | 2 | 3 (easy) |\n| --- | --- | --- | --- |\n| Paying | ○ | ○ | ○ |\n| Signing in | ○ | ○ | ○ |\n',
  ],
  [
    'numbers of Spanish and Japanese forms, below a greeting that asks',
    'I am ____. May I ask you something?\n\n1.- ¿Por qué?\n____\n\n問2　年齢は？\n　1. 10代　2. 20代\n\nA3. How?\nYour answer\n\nA4. It is easy.\n- No\n- Yes\n\nQ5 - ¿Cómo?\n1 (mal)  2  3 (bien)',
    'I am ____. May I ask you something?\n\n### ¿Por qué?\n\nType: open\n\n### 年齢は？\n\nType: single choice\n\n- 10代\n- 20代\n\n### How?\n\nType: open\n\n### It is easy.\n\nType: single choice\n\n- No\n- Yes\n\n### ¿Cómo?\n\nType: scale 1–3 (1 = mal, 3 = bien)\n',
  ],
  [
    'wide numbers, and the letters of Persian forms',
    '１．また来たいですか。\n○ はい\n○ いいえ\n\n２．ご意見をお書きください。\n＿＿＿＿\n\n۳- چند بار؟\nالف) هر روز\nب) هر ماه',
    '### また来たいですか。\n\nType: single choice\n\n- はい\n- いいえ\n\n### ご意見をお書きください。\n\nType: open\n\n### چند بار؟\n\nType: single choice\n\n- هر روز\n- هر ماه\n',
  ],
  [
    'Thai, Hindi and Japanese questions below a title',
    '# สำรวจ\n\nข้อ 1: คุณมาบ่อยแค่ไหน\nทุกวัน\nนานๆ ครั้ง\nข้อ 2: คุณชอบอะไรมากที่สุด\nราคา\nรสชาติ\n\nप्रश्न 3: कब?\n\n## 買い物\n\nどこで知りましたか。（複数回答可）\n[ ] 友人\n[ ] チラシ',
    '# สำรวจ\n\n### คุณมาบ่อยแค่ไหน\n\nType: single choice\n\n- ทุกวัน\n- นานๆ ครั้ง\n\n### คุณชอบอะไรมากที่สุด\n\nType: single choice\n\n- ราคา\n- รสชาติ\n\n### कब?\n\n## 買い物\n\n### どこで知りましたか。（複数回答可）\n\nType: multiple choice\n\n- 友人\n- チラシ\n',
  ],
  [
    'boxes drawn as letters, lines and numbers in circles',
    'Età: |_| 20 |_| 30\n\nWo wohnen Sie?\nO hier\nO Ich weiß nicht.\n\nWie oft?\nO nie\nO oft\n\nKommen Sie?   Ja   Nein\n\nWie war es?\nAspekt\tgut\tnaja\tschlecht\nEssen\t①\t②\t③\nPreis\t①\t②\t③\n\nIhre Ideen:\n\nDanke!',
    '### Età:\n\nType: single choice\n\n- 20\n- 30\n\n### Wo wohnen Sie?\n\nType: single choice\n\n- hier\n- Ich weiß nicht.\n\n### Wie oft?\n\nType: single choice\n\n- nie\n- oft\n\n### Kommen Sie?\n\nType: single choice\n\n- Ja\n- Nein\n\n### Wie war es?\n\nType: single choice\n\n- gut\n- naja\n- schlecht\n\n| Aspekt | gut | naja | schlecht |\n| --- | --- | --- | --- |\n| Essen | ○ | ○ | ○ |\n| Preis | ○ | ○ | ○ |\n\n### Ihre Ideen:\n\nDanke!\n',
  ],
  [
    'what goes on in a table, and a comment below the last answer',
    '- Kommen Sie oft?\n- Wie finden Sie …\n\n|  | gut | schlecht |\n| --- | --- | --- |\n| den Preis | ☐ | ☐ |\n| das Brot | ☐ | ☐ |\n\n- Was fehlt?\n\n____\n\nIhr Kommentar:\n____\n\nDanke!',
    '### Kommen Sie oft?\n\n### Wie finden Sie …\n\nType: single choice\n\n- gut\n- schlecht\n\n|  | gut | schlecht |\n| --- | --- | --- |\n| den Preis | ☐ | ☐ |\n| das Brot | ☐ | ☐ |\n\n### Was fehlt?\n\nType: open\n\n### Ihr Kommentar:\n\nType: open\n\nDanke!\n',
  ],
  [
    'remarks above a question, and Thai sentences, which are no title',
    '1) نعم؟\n\n(إذا كانت الإجابة لا فانتقل إلى السؤال 8)\nهل تنصح أصدقاءك؟\n\nขอบคุณที่สละเวลา วันนี้ไม่มีคำตอบที่ผิด\n\n3) ทำไม?',
    '### نعم؟\n\n(إذا كانت الإجابة لا فانتقل إلى السؤال 8)\n\n### هل تنصح أصدقاءك؟\n\nขอบคุณที่สละเวลา วันนี้ไม่มีคำตอบที่ผิด\n\n### ทำไม?\n',
  ],
  [
    'words that look like circles, and units that look like answers',
    'O preço é justo.\n1 2 3\n\nO site é bom.\n1 2 3\n\nO que falta?\n\nO que sobra?\n\nWie lange? (Std/Woche)\n\n|Name|____|',
    '### O preço é justo.\n\nType: scale 1–3\n\n### O site é bom.\n\nType: scale 1–3\n\n### O que falta?\n\n### O que sobra?\n\n### Wie lange? (Std/Woche)\n\n|Name|____|\n',
  ],
  [
    'answers that stand in brackets, behind a fact, or further in than their question',
    '1. Will you come? (yes/no)\n\n2. How was it? (Circle one!)\n   1   2   3\n\nGender: M / F\n\n3. Why?',
    '### Will you come? (yes/no)\n\nType: single choice\n\n- yes\n- no\n\n### How was it? (Circle one!)\n\nType: scale 1–3\n\n### Gender:\n\nType: single choice\n\n- M\n- F\n\n### Why?\n',
  ],
  [
    'rows of boxes that belong to the items of a list',
    '- How often?\n  ☐ daily ☐ weekly\n- Who …\n- How old are you: ____ years',
    '### How often?\n\nType: single choice\n\n- daily\n- weekly\n\n### Who …\n\n### How old are you:\n\nType: open\n\nyears\n',
  ],
  [
    'numbers that go on behind the only bold question',
    '1. Which?\n____\n\n**2. Why?**\n____\n\n3. Team: ____\n\n**4. Town:** ____\n\n**7. Tell us the rest.**',
    '### Which?\n\nType: open\n\n### Why?\n\nType: open\n\n### Team:\n\nType: open\n\n### Town:\n\nType: open\n\n### Tell us the rest.\n',
  ],
  [
    'answers that go on below their line, and are no titles',
    '# Form\n\nHow old?\n\n☐ Under eighteen years ☐ Eighteen to sixty-five years ☐ Sixty-six\nor older\n\nSince when?\n\n☐ The first of January ☐ The first of May or June ☐ The first of July\nor later\n\nWhy?',
    '# Form\n\n### How old?\n\nType: single choice\n\n- Under eighteen years\n- Eighteen to sixty-five years\n- Sixty-six or older\n\n### Since when?\n\nType: single choice\n\n- The first of January\n- The first of May or June\n- The first of July or later\n\n### Why?\n',
  ],
  [
    'titles that stand apart from answers, or above a sentence',
    'Form\n\nTrips\n\nWhere?\nHome\nAway\n\nShops\n\nWhich?\nThis\nThat\n\nYou\n\nThis is for our files.\n\nHow old?\n☐ 20\n☐ 30',
    '# Form\n\n## Trips\n\n### Where?\n\nType: single choice\n\n- Home\n- Away\n\n## Shops\n\n### Which?\n\nType: single choice\n\n- This\n- That\n\n## You\n\nThis is for our files.\n\n### How old?\n\nType: single choice\n\n- 20\n- 30\n',
  ],
  [
    'remarks in italics behind bold questions, and a scale in its question’s line',
    '**Which?** *(choose one)*\n\n* This\n* That\n\n**Why?** _(open text)_\n\nHow good? 1 / 2 / 3',
    '### Which? (choose one)\n\nType: single choice\n\n- This\n- That\n\n### Why? (open text)\n\nType: open\n\n### How good?\n\nType: scale 1–3\n',
  ],
  [
    'questions in a table, with their answers in its columns',
    '| No. | Question | Yes | No |\n| --- | --- | --- | --- |\n| 1 | Member? | ☐ | ☐ |\n| 2 | Happy? | ☐ | ☐ |\n\n***\n\n| How old? | Under 30 | Older |\n| --- | --- | --- |\n| How often? | Daily | Never |',
    '### Member?\n\nType: single choice\n\n- Yes\n- No\n\n### Happy?\n\nType: single choice\n\n- Yes\n- No\n\n***\n\n### How old?\n\nType: single choice\n\n- Under 30\n- Older\n\n### How often?\n\nType: single choice\n\n- Daily\n- Never\n',
  ],
  [
    'parts of a table, and questions that nothing but their answers tell',
    '| **1. You** |  |  |\n| --- | --- | --- |\n| 1.1 | Age | ☐ 20 ☐ 30 |\n| 1.2 | Member | ☐ yes ☐ no |\n| **2. Use** |  |  |\n| 2.1 | How often? |  |',
    '## 1. You\n\n### Age\n\nType: single choice\n\n- 20\n- 30\n\n### Member\n\nType: single choice\n\n- yes\n- no\n\n## 2. Use\n\n### How often?\n\nType: open\n',
  ],
  [
    'statements that nothing asks above',
    'Please rate.\n\n|  | No |  | Yes |\n| --- | --- | --- | --- |\n| 1. It is easy. | 1 | 2 | 3 |\n| 2. It is quick. | 1 | 2 | 3 |\n\n2) Happy with:\na. the price   □ yes  □ no',
    'Please rate.\n\n### It is easy.\n\nType: scale 1–3 (1 = No, 3 = Yes)\n\n### It is quick.\n\nType: scale 1–3 (1 = No, 3 = Yes)\n\n### Happy with:\n\n### the price\n\nType: single choice\n\n- yes\n- no\n',
  ],
  [
    'circles typed as letters, labels on a line of their own, and answers in their question’s line',
    'Frage 1\nWie? (max. 2 Antworten)\nO gut   O schlecht\n\nIt was easy.   1  2  3\n\n2- 性别：A. 男  B. 女',
    '### Wie? (max. 2 Antworten)\n\nType: multiple choice\n\n- gut\n- schlecht\n\n### It was easy.\n\nType: scale 1–3\n\n### 性别：\n\nType: single choice\n\n- 男\n- 女\n',
  ],
  [
    'a scale with a box before each number',
    'How easy?\nhard  ☐ 1  ☐ 2  ☐ 3  easy',
    '### How easy?\n\nType: scale 1–3 (1 = hard, 3 = easy)\n',
  ],
  [
    'what another program made of indented answers',
    '1\\. Which? (Select all that\napply)\n\n> a\\) Mail\n>\n> b\\) Chat',
    '### Which? (Select all that apply)\n\nType: multiple choice\n\n- Mail\n- Chat\n',
  ],
  [
    'a scale by its ends',
    '**Q1: How easy was it?**\n1 = Hard\n2\n3\n4\n5 = Easy',
    '### How easy was it?\n\nType: scale 1–5 (1 = Hard, 5 = Easy)\n',
  ],
  [
    'a scale with names in the middle',
    'How easy?\n- 3 (Easy)\n- 2 (So-so)\n- 1 (Hard)',
    '### How easy?\n\nType: scale 1–3 (1 = Hard, 3 = Easy)\n\n- 3 (Easy)\n- 2 (So-so)\n- 1 (Hard)\n',
  ],
  [
    'numbered choices',
    'Role?\n- 1 Admin\n- 2 Member\n- 3 Guest',
    '### Role?\n\nType: single choice\n\n- 1 Admin\n- 2 Member\n- 3 Guest\n',
  ],
  [
    'a scale in words',
    'How likely, on a scale from 0 to 10, are you to come back?',
    '### How likely, on a scale from 0 to 10, are you to come back?\n\nType: scale 0–10\n',
  ],
  [
    'a line to write on',
    'Why? \\*\nTell us more\n\\_\\_\\_\\_',
    '### Why?\n\nType: open\n\nTell us more\n',
  ],
  ['nothing to go by', 'Why?\n- Because\n\nThanks', '### Why?\n\n- Because\n\nThanks\n'],
  [
    'questions over several lines',
    '1. Which of the tools that\nyou know do you use?\n- The one\n  I know\n- Other (which?)\n  - Why that?',
    '### Which of the tools that you know do you use?\n\nType: single choice\n\n- The one I know\n- Other (which?)\n- Why that?\n',
  ],
  [
    'a question that a page parts',
    'About your household\nWhat would have to change before you\nrecommended us to a friend?\nYour answer:',
    'About your household\n\n### What would have to change before you recommended us to a friend?\n\nYour answer:\n',
  ],
  [
    'numbered questions that ask nothing',
    '1. How old are you?\n2. Please describe your role.\n  1) in your team\n  2) at home\n3. Tell us more.\n\\_\\_\\_\\_\n1. Where?\n4) no question',
    '### How old are you?\n\n### Please describe your role.\n\nType: single choice\n\n- in your team\n- at home\n\n### Tell us more.\n\nType: open\n\n### Where?\n\n- no question\n',
  ],
  [
    'numbered answers',
    '1. How often?\n1. daily\n2. never\n\n4. How easy?\n5. very\n4. hardly\n3. not',
    '### How often?\n\nType: single choice\n\n- daily\n- never\n\n### How easy?\n\nType: single choice\n\n- very\n- hardly\n- not\n',
  ],
  [
    'a list that was numbered by itself',
    '- How often?\n  - Daily\n  - Never\n- Please describe your role.\n- Anything else?\n- Thank you.',
    '### How often?\n\nType: single choice\n\n- Daily\n- Never\n\n### Please describe your role.\n\n### Anything else?\n\n### Thank you.\n',
  ],
  [
    'an indented scale',
    '1. Read this.\n2. Then begin.\n\n1. Rate us.\n2. Rate our service?\n   1 = bad\n   2\n   3 = good',
    '1. Read this.\n2. Then begin.\n\n### Rate us.\n\n### Rate our service?\n\nType: scale 1–3 (1 = bad, 3 = good)\n',
  ],
  [
    'question marks of other languages',
    'よく使いますか？（任意）\n□ はい\n□ いいえ\nلماذا؟\nΠόσο συχνά;',
    '### よく使いますか？（任意）\n\nType: single choice\n\n- はい\n- いいえ\n\n### لماذا؟\n\n### Πόσο συχνά;\n',
  ],
  [
    'answers side by side',
    'Member?\n☐ Yes\t☐ No\n\nHow easy?\nhard  1  2  3  easy\n\nHow fast?\n\n| slow |  |  | fast |\n| --- | --- | --- | --- |\n| 1 | 2 | 3 | 4 |\n\nHow good? (1 = bad, 5 = good)',
    '### Member?\n\nType: single choice\n\n- Yes\n- No\n\n### How easy?\n\nType: scale 1–3 (1 = hard, 3 = easy)\n\n### How fast?\n\nType: scale 1–4 (1 = slow, 4 = fast)\n\n### How good? (1 = bad, 5 = good)\n\nType: scale 1–5 (1 = bad, 5 = good)\n',
  ],
  [
    'answers in the line or the row of their question',
    '1. Member? ☐ Yes ☐ No\n\n| 2. | How old? | ☐ under 30 ☐ older |\n| --- | --- | --- |\n| 3. | Why? | |\n\nWhich? Select all that apply.\n\n- A\n- B',
    '### Member?\n\nType: single choice\n\n- Yes\n- No\n\n### How old?\n\nType: single choice\n\n- under 30\n- older\n\n### Why?\n\nType: open\n\n### Which? Select all that apply.\n\nType: multiple choice\n\n- A\n- B\n',
  ],
  [
    'several answers in other languages',
    'Pytanie 1: Co wybierasz? (można zaznaczyć kilka odpowiedzi)\n☐ Chat\n☐ E-mail\n\n2、何を使いますか？（複数回答可）\n☐ 電話\n☐ 郵便',
    '### Co wybierasz? (można zaznaczyć kilka odpowiedzi)\n\nType: multiple choice\n\n- Chat\n- E-mail\n\n### 何を使いますか？（複数回答可）\n\nType: multiple choice\n\n- 電話\n- 郵便\n',
  ],
  [
    'no more than a few answers, behind a sentence or a scale in bold',
    '選んでください。（3つまで）\n- 電話\n- 郵便\n\n**Why? (1 = no, 3 = yes)**\n1 2 3\n\nQuelles ?\n(3 réponses maximum)\n- A\n- B',
    '### 選んでください。（3つまで）\n\nType: multiple choice\n\n- 電話\n- 郵便\n\n### Why? (1 = no, 3 = yes)\n\nType: scale 1–3 (1 = no, 3 = yes)\n\n### Quelles ?\n\nType: multiple choice\n\n- A\n- B\n\n(3 réponses maximum)\n',
  ],
  [
    'a promise, and what forms print above their answers',
    '利用するものを選んでください。\n当てはまるものをすべて選択してください。\n- 電話\n- 郵便\n\nCâu 2: Bao nhiêu?\n1 つだけマークしてください。\n☐ A\n☐ B\n\nTodas las respuestas son anónimas.',
    '### 利用するものを選んでください。\n\nType: multiple choice\n\n- 電話\n- 郵便\n\n当てはまるものをすべて選択してください。\n\n### Bao nhiêu?\n\nType: single choice\n\n- A\n- B\n\n1 つだけマークしてください。\n\nTodas las respuestas son anónimas.\n',
  ],
  [
    'lines to write on, and a question that the page parts behind its label',
    '- How old?\n  - 18\n  - 19\n- City: \\_\\_\\_\n- Why?\n  ……………….\n\nQ4: How happy are you with what we\ndo?\n☐ A\n☐ B',
    '### How old?\n\nType: single choice\n\n- 18\n- 19\n\n### City:\n\nType: open\n\n### Why?\n\nType: open\n\n### How happy are you with what we do?\n\nType: single choice\n\n- A\n- B\n',
  ],
  [
    'numbered parts of a plain text',
    'Form\n\n1. About you\n\nMember?\n- Yes ☒\n- No ☐\n\n2. Your trips\n\nHow often?\n☐ Daily\n☐ Never',
    '# Form\n\n## 1. About you\n\n### Member?\n\nType: single choice\n\n- Yes\n- No\n\n## 2. Your trips\n\n### How often?\n\nType: single choice\n\n- Daily\n- Never\n',
  ],
  [
    'fields, boxes behind their words, and a table of questions',
    'Hello.\n☐ I agree\n\n1. Age: \\_\\_\\_\n2. Again? Yes ( ) No ( )\n3. How tall?\n\\_\\_\\_ cm\n\n| No. | Question |\n| --- | --- |\n| 4 | Where? |\n| 5 | When? |\n| 6 | Tell us more. |',
    'Hello.\n☐ I agree\n\n### Age:\n\nType: open\n\n### Again?\n\nType: single choice\n\n- Yes\n- No\n\n### How tall?\n\nType: open\n\ncm\n\nNo. Question\n\n### Where?\n\n### When?\n\n### Tell us more.\n',
  ],
  [
    'statements to agree with',
    '1. It is easy.\n☐ no ☐ yes\n\n2. Year of birth\n\\_\\_\\_\n\nMember?\nYes / No',
    '### It is easy.\n\nType: single choice\n\n- no\n- yes\n\n### Year of birth\n\nType: open\n\n### Member?\n\nType: single choice\n\n- Yes\n- No\n',
  ],
  [
    'codes, letters and wide signs',
    'Q1．年齢は？\n1．20代\n2．30代\n\n2、性别？\nA、男 B、女\n\nHow many?\n\n| 1 | One |\n| --- | --- |\n| 2 | Two |\n\nGood?\n1 2 3\nbad ◯ ◯ ◯ good',
    '### 年齢は？\n\nType: single choice\n\n- 20代\n- 30代\n\n### 性别？\n\nType: single choice\n\n- 男\n- 女\n\n### How many?\n\nType: single choice\n\n- One\n- Two\n\n### Good?\n\nType: scale 1–3 (1 = bad, 3 = good)\n',
  ],
  [
    'letters of other alphabets, and numbers in circles',
    'Часто?\nа) да\nб) нет\n\n성별은?\n① 남성 ② 여성\n\nGood?\nbad ① ② ③ good\n\nHappy with:\na) the price\n☐ 1 ☐ 2 ☐ 3\n\nHow many?\n1 2 3+',
    '### Часто?\n\nType: single choice\n\n- да\n- нет\n\n### 성별은?\n\nType: single choice\n\n- 남성\n- 여성\n\n### Good?\n\nType: scale 1–3 (1 = bad, 3 = good)\n\n### Happy with:\n\n### the price\n\nType: scale 1–3\n\n### How many?\n\nType: single choice\n\n- 1\n- 2\n- 3+\n',
  ],
  [
    'answers that a page parts within a Japanese word',
    '3. 一番よく使う機器は何ですか？ ☐ スマートフォン ☐ タブレット ☐ パソコン ☐ そ\nの他',
    '### 一番よく使う機器は何ですか？\n\nType: single choice\n\n- スマートフォン\n- タブレット\n- パソコン\n- その他\n',
  ],
  [
    'requests without a number',
    'Thank you for your time.\n\nWhy?\nTell us more.\n\\_\\_\\_\n\nDescribe your team.\n\\_\\_\\_\n\nYour role\n☐ Admin\n☐ Other',
    'Thank you for your time.\n\n### Why?\n\nType: open\n\nTell us more.\n\n### Describe your team.\n\nType: open\n\n### Your role\n\nType: single choice\n\n- Admin\n- Other\n',
  ],
  [
    'facts about a person below another question’s answers',
    'Where do you shop?\n- Online\n- City: ____\n\nHow do you get there?\n- Bus\n- Other: ____\n- Age: ____\n- Team: ____\n\n1. Why?\n年齢：＿＿＿\n2. Tell us more.',
    '### Where do you shop?\n\nType: single choice\n\n- Online\n- City:\n\n### How do you get there?\n\nType: single choice\n\n- Bus\n- Other:\n\n### Age:\n\nType: open\n\n### Team:\n\nType: open\n\n### Why?\n\n### 年齢：\n\nType: open\n\n### Tell us more.\n',
  ],
  [
    'facts below a title, and what is to be written below answers',
    'Form\n\n1. You\nAge: ____ years\nName: ____\n\n2. Use\nMember?\n☐ yes ☐ no\nIf yes, since when: ____\n\nWhy?',
    '# Form\n\n## 1. You\n\n### Age:\n\nType: open\n\nyears\n\n### Name:\n\nType: open\n\n## 2. Use\n\n### Member?\n\nType: single choice\n\n- yes\n- no\n\nIf yes, since when: ____\n\n### Why?\n',
  ],
  [
    'numbers with a dash or a slash, and ends of a scale that look like a title',
    'How long?\na year\nlonger\n\nWarm?\nyes / no\nIf no, where: ____\n\n1. It is quick.\nno 1 2 3 yes\n\n2. It is easy.\nno 1 2 3 yes\n\n3/ Price?\n( ) low\n( ) high\n4/ Ideas:\n____\n\n5 - Why?\n( ) this\n( ) that\n6 - Remarks:\n____',
    '### How long?\n\nType: single choice\n\n- a year\n- longer\n\n### Warm?\n\nType: single choice\n\n- yes\n- no\n\nIf no, where: ____\n\n### It is quick.\n\nType: scale 1–3 (1 = no, 3 = yes)\n\n### It is easy.\n\nType: scale 1–3 (1 = no, 3 = yes)\n\n### Price?\n\nType: single choice\n\n- low\n- high\n\n### Ideas:\n\nType: open\n\n### Why?\n\nType: single choice\n\n- this\n- that\n\n### Remarks:\n\nType: open\n',
  ],
  [
    'rows of statements to rate',
    'Please rate:\nSpeed    1  2  3\nPrice    1  2  3\n\nWhy?\n____\n\n3. And the rooms?\n1. Hall ☐ ☐ ☐\n2. Bath ☐ ☐ ☐\n4. Tell us more.',
    'Please rate:\n\n### Speed\n\nType: scale 1–3\n\n### Price\n\nType: scale 1–3\n\n### Why?\n\nType: open\n\n### And the rooms?\n\n### Hall\n\nType: scale 1–3\n\n### Bath\n\nType: scale 1–3\n\n### Tell us more.\n',
  ],
  [
    'a table of statements copied into a plain text, and a title behind it',
    'Form\n\nTravel\n\nOur ferry?\n\t1 (bad)\t2\t3 (good)\nCabin\t○\t○\t○\nFood\t○\t○\t○\n\nPaying\n\nWhich do you use? (Several answers)\n☐ Card\n☐ Cash',
    '# Form\n\n## Travel\n\n### Our ferry?\n\nType: scale 1–3 (1 = bad, 3 = good)\n\n|  | 1 (bad) | 2 | 3 (good) |\n| --- | --- | --- | --- |\n| Cabin | ○ | ○ | ○ |\n| Food | ○ | ○ | ○ |\n\n## Paying\n\n### Which do you use? (Several answers)\n\nType: multiple choice\n\n- Card\n- Cash\n',
  ],
  [
    'a list whose remarks part questions from their answers',
    '- How old?\n  - 18\n  - 19\n- Which?\n\n_Choose one._\n\n- This\n- That\n- Why?',
    '### How old?\n\nType: single choice\n\n- 18\n- 19\n\n### Which?\n\nType: single choice\n\n- This\n- That\n\n_Choose one._\n\n### Why?\n',
  ],
  [
    'a single statement to agree with, and tables with a title in their first row',
    'Member?\n- Yes\n- No\n\nWhat annoys you?\n\nIt is clean.\n\n- Disagree\n- Neutral\n- Agree\n\nHow?\n____\n\n| Part 2 |  |  |\n| --- | --- | --- |\n|  | No | Yes |\n| Fast | ☐ | ☐ |\n| Cheap | ☐ | ☐ |',
    '### Member?\n\nType: single choice\n\n- Yes\n- No\n\n### What annoys you?\n\n### It is clean.\n\nType: single choice\n\n- Disagree\n- Neutral\n- Agree\n\n### How?\n\nType: open\n\n## Part 2\n\n### Fast\n\nType: single choice\n\n- No\n- Yes\n\n### Cheap\n\nType: single choice\n\n- No\n- Yes\n',
  ],
  [
    'questions within a question, each with its scale',
    '1. Member?\n   a) yes\n   b) no\n2. How do you like\n   a) the food?   1 2 3\n   b) the prices?   1 2 3\n\n3. Your age: ____',
    '### Member?\n\nType: single choice\n\n- yes\n- no\n\n### How do you like\n\n### the food?\n\nType: scale 1–3\n\n### the prices?\n\nType: scale 1–3\n\n### Your age:\n\nType: open\n',
  ],
  [
    'the same in a list that was numbered by itself',
    '- Which?\n- ☐ This\n- ☐ That\n- How do you like\n  - the food?\n- ☐ 1 ☐ 2 ☐ 3\n  - the prices?\n- ☐ 1 ☐ 2 ☐ 3\n- How long?\n- ____ minutes',
    '### Which?\n\nType: single choice\n\n- This\n- That\n\n### How do you like\n\n### the food?\n\nType: scale 1–3\n\n### the prices?\n\nType: scale 1–3\n\n### How long?\n\nType: open\n\nminutes\n',
  ],
  [
    'letters behind numbers, and circles typed as letters in the rows of a table',
    '3a. Which?\n____\n3b. Why?\n____\n4. Gender\n- Female\n- Male\n\nHow good?\n\tbad\tfair\tgood\nPrice\to\to\to\nSpeed\to\to\to',
    '### Which?\n\nType: open\n\n### Why?\n\nType: open\n\n### Gender\n\nType: single choice\n\n- Female\n- Male\n\n### How good?\n\nType: single choice\n\n- bad\n- fair\n- good\n\n|  | bad | fair | good |\n| --- | --- | --- | --- |\n| Price | ○ | ○ | ○ |\n| Speed | ○ | ○ | ○ |\n',
  ],
  [
    'underlined questions, and a table below a request',
    'Which?\n------\n\nYou may choose more than one of the answers.\n☐ This\n☐ That\n\nPlease rate us:\n            bad   fair   good\nPrice       ( )   ( )    ( )\nSpeed       ( )   ( )    ( )',
    '### Which?\n\nType: multiple choice\n\n- This\n- That\n\nYou may choose more than one of the answers.\n\n### Please rate us:\n\nType: single choice\n\n- bad\n- fair\n- good\n\n|  | bad | fair | good |\n| --- | --- | --- | --- |\n| Price | ○ | ○ | ○ |\n| Speed | ○ | ○ | ○ |\n',
  ],
  [
    'statements right below an open question, and a table of figures',
    'What annoys you?\nIt is easy.\n- yes\n- no\nIt is quick.\n- yes\n- no\n\n5. Our prices?\n\n| Dish | 2024 | 2025 |\n| --- | --- | --- |\n| Soup | 3 | 4 |\n| Pasta | 6 | 7 |',
    '### What annoys you?\n\n### It is easy.\n\nType: single choice\n\n- yes\n- no\n\n### It is quick.\n\nType: single choice\n\n- yes\n- no\n\n### Our prices?\n\n| Dish | 2024 | 2025 |\n| --- | --- | --- |\n| Soup | 3 | 4 |\n| Pasta | 6 | 7 |\n',
  ],
  [
    'groups',
    '## Welcome\nHello\n## Part **one**\nWhy?\n## Thanks\n- Bye',
    '**Welcome**\nHello\n\n## Part one\n\n### Why?\n\n**Thanks**\n• Bye\n',
  ],
  [
    'room to write in below the names of columns',
    '| Question | Your answer | Comment |\n| --- | --- | --- |\n| How old? | | |\n| Where? | | |',
    'Question Your answer Comment\n\n### How old?\n\nType: open\n\n### Where?\n\nType: open\n',
  ],
])('%s', (_, text, expected) => {
  // The comparison is exact, so blank lines, the order of remarks and answers, and the closing
  // newline count as much as the words. The first parameter is the case's name, which only the
  // test's title needs. For the case "numbered answers", nextNumber shows why numbers alone do not
  // make questions: below "1. How often?" the same numbering starts again at 1, and below "4. How
  // easy?" come 5 and then 4, the question's own number. Both give null, so those lines stay
  // answers. Below the bold "2. Why?" no bold 3 follows, so the plain "3." is looked for instead.
  expect(convert(text)).toBe(expected)
})

// The pieces repeat what a pattern for questions, remarks or headings may stop at: question marks
// with an open bracket or a space behind them, bare spaces, and number signs. A pattern that
// starts anew at each place of such a run and reads on to its end takes about n²/2 steps, which is
// 125 billion for a run of 500,000, while one pass takes 500,000. Ordinary questionnaires are far
// too short to show the difference, so the cases above would still pass with such a pattern. A new
// pattern that reads long runs may need a piece of its own here.
test.each(['a?(', 'a? ', ' ', '#'])(
  'a line of 500,000 × “%s” takes no longer than it is long',
  async (piece) => {
    // This local function hides the outer convert on purpose of its scope: it calls the converter
    // directly and its result is thrown away. It takes no arguments, so it can be handed over and
    // run while the time is taken. The text is a single line without a newline, and it begins as a
    // heading. With "a?(" it has 4 + 1,500,000 + 1 = 1,500,005 characters, with a single space
    // 500,005. The "b" at the end matters: a pattern for spaces or number signs at a line's end
    // finds the run, fails at the "b" and has to try again, which is the slow path.
    const convert = () => questionnaireMarkdown(`# a ${piece.repeat(500_000)}b`, 'X')
    // Only the time is checked here, not the text that comes out. The limit is a fixed one and not
    // a ratio between two lengths, so it tells something only as long as the line is very long.
    // With 5,000 pieces instead of 500,000, a step whose cost grows with the square of the length
    // would take 10,000 times less and could slip under the limit, while a step that reads the
    // line once would take just 100 times less. Shorten the line or raise the limit only with that
    // in mind.
    expect(await cpuTime(convert)).toBeLessThan(LONG_MS)
  },
)

// Both halves are about what the converter must leave alone, so they call it directly: the wrapper
// above could take away a heading whose presence or absence is the point. The name "X" is given in
// both and must not turn up in either result. It stands in for a title only when a text has none,
// as in the table's cases without one, and a text that is already in the expected form gets no
// title at all.
test('a title stays, and so does a text in our own form', () => {
  // The text's own title wins over "X", and the empty line above it is dropped, so a title need
  // not stand on the very first line. "Why?" becomes a heading of level three, which leaves level
  // two free for parts, as in the table's cases that have them. No type is written below it: with
  // no options, no line to write on and no scale in its words, typeOf has nothing to go by and
  // gives null, which leaves the choice to the researcher. The result ends with a newline although
  // the text has none.
  expect(questionnaireMarkdown('\n# My survey\n\nWhy?', 'X')).toBe('# My survey\n\n### Why?\n')
  // A question at level two with its type on the next line is how such a text looks when it is
  // already in the right form. The heading alone would not be enough: in the table's case
  // "groups", "Part one" also stands at level two, but a plain question follows it instead of a
  // type, and that text is converted. This sample has no title, no blank line and no newline at
  // its end, so that a conversion would show in several places at once.
  const own = '## Why?\nType: open'
  // The same constant is the input and the expected result, so the text has to come back character
  // for character. Even tidying it counts as a failure: a title above it, a blank line before the
  // type, a third number sign or a newline at the end would each break the equality. Without this
  // rule, a survey whose types somebody has already settled would be read anew, and its questions
  // at level two could be taken for the names of parts.
  expect(questionnaireMarkdown(own, 'X')).toBe(own)
})

// Moving headings down makes room for a text below a heading of another document without its
// titles standing beside or above that heading. Two limits apply. Markdown has six levels, and a
// line with seven number signs is plain text, so a heading at level six has to stay where it is;
// the headings written in question-tables.ts stop at six for the same reason. Lines between code
// fences are no headings, even if they begin with a number sign as a shell comment does, and
// changing them would change the code.
test('headings go one level down, but not code', () => {
  // One string covers the rules together, and the order of its lines matters. "# A" gains a sign,
  // and "###### F" keeps its six. The fences and the "# x" between them stay as they are. "## B"
  // stands behind the closing fence on purpose: it becomes "### B" only if the end of the code is
  // noticed, whereas without it a function that took everything after the first fence for code
  // would pass as well. The line breaks stay, and none is added at the end.
  expect(deeper('# A\n###### F\n```\n# x\n```\n## B')).toBe('## A\n###### F\n```\n# x\n```\n### B')
})
