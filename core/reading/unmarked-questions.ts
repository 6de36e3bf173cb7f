/** In the same sentence, and in Chinese the same clause */
const NEAR = '[^。，！？\\s]{0,40}'
const WHAT = {
  chinese: '(?:什么|怎么|甚麼|怎麼|哪|谁|誰|几|幾|多少)',
  thai: '(?<!ไม่มี)(?:อะไร|อย่างไร|ยังไง|(?:ที่|แค่|แบบ)ไหน|เท่าไ(?:ร|หร่)|เมื่อไ(?:ร|หร่)|ใคร|ทำไม)',
}

/** How questions end that have no question mark, as many write them: "どうでしたか。", "어떻게 오셨습니까." */
const ENDINGS = Object.values({
  japanese:
    '(?<!そう)(?:です|ます|ました|ません|でした|でしょう)か(?:ね)?|(?<!そうな)のか|だろうか|べきか',
  korean:
    '[습입합십됩갑옵줍봅랍답]니까|(?<!니)까요|[하되있없였었았셨했겠시으]나요|[은는던]가요?|[인한운]가요|는지요|떠세요|떠셨어요',
  // "您母亲是什么样的人。": who says "you" and "what" in one clause asks.
  chinese: `[吗嗎]|(?<=(?:[您你]|${WHAT.chinese})${NEAR})呢|[您你]${NEAR}${WHAT.chinese}${NEAR}|(?<![不没沒])(?:怎么样|怎麼樣|哪儿|哪里|哪裡|多久)`,
  thai: `(?<!นะ)คะ|(?:ไหม|หรือไม่|หรือเปล่า|หรือยัง|${WHAT.thai})(?:บ้าง|ก่อน|มากที่สุด)?(?:ครับ)?|(?:คุณ${NEAR}${WHAT.thai}|^ทำไม)${NEAR}`,
  vietnamese: '\\S\\s\\S+\\s(?:không|chưa|nào|gì|đâu|sao|ai|bao \\p{L}+)\\sạ',
  turkish: '\\sm[iıuü](?:s[iıuü]n(?:[iıuü]z)?|yd[iıuü]\\p{L}*|y[iıuü]z)?',
  // The mark stands within the word that asks.
  armenian: '՞[^։?!\\n]*',
}).join('|')

export const ENDS_UNMARKED = new RegExp(`(?:${ENDINGS})[。.։:]?$`, 'u')
/** Or one sentence of several does. */
export const ASKS_UNMARKED = new RegExp(`(?:${ENDINGS})(?:[。.։]|\\s|$)`, 'u')
