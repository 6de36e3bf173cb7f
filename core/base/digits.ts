/** Arabic, Persian, Indian, Thai and wide ones: where each of their tens begins. */
const OTHER_ZEROS = [...'٠۰०০੦૦௦౦೦൦๐０'].map((zero) => zero.codePointAt(0)!)

const OTHER_DIGIT = new RegExp(
  `[${OTHER_ZEROS.map((zero) => `${String.fromCodePoint(zero)}-${String.fromCodePoint(zero + 9)}`).join('')}]`,
  'g',
)

/** The text in the digits that every program reads, whatever digits it is written in. */
export const withPlainDigits = (text: string): string =>
  text.replace(OTHER_DIGIT, (digit) => {
    const code = digit.codePointAt(0)!
    return String(code - OTHER_ZEROS.findLast((zero) => code >= zero)!)
  })
