const WHAT = '(?:什么|怎么|甚麼|怎麼|哪|谁|誰|几|幾|多少)'
/** In the same sentence */
const NEAR = '[^。，！？\\s]{0,30}'

/**
 * How questions end that have no question mark, as many write them: "どうでしたか。", "어떻게 오셨습니까.",
 * "后来怎么样了呢。", "แม่เป็นคนแบบไหนคะ", "Geri döndünüz mü.", "Bà có quay lại không ạ."
 */
const ENDINGS = [
  '(?<!そう)(?:です|ます|ました|ません|でした|でしょう)か(?:ね)?',
  '[습입합십됩갑옵줍봅랍답]니까|(?<!니)까요|[하되있없였었았셨했겠시으]나요|[은는인던한운]가요|는지요|떠세요|떠셨어요',
  `[吗嗎]|(?<=(?:[您你]|${WHAT})${NEAR})呢|[您你]${NEAR}${WHAT}${NEAR}`,
  '(?<!นะ)คะ',
  '\\sm[iıuü](?:s[iıuü]n(?:[iıuü]z)?|yd[iıuü]\\p{L}*|y[iıuü]z)?',
  // Armenian has its mark within the word that asks.
  '՞[^։?!\\n]*',
  '\\S\\s\\S+\\s(?:không|chưa|nào|gì|đâu|sao|ai|bao \\p{L}+)\\sạ',
].join('|')

export const ENDS_UNMARKED = new RegExp(`(?:${ENDINGS})[。.։:]?$`, 'u')
/** Or one sentence of several does. */
export const ASKS_UNMARKED = new RegExp(`(?:${ENDINGS})(?:[。.։]|\\s|$)`, 'u')
