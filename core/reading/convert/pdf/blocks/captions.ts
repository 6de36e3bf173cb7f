/** "Table 2: Costs", in any language. */
export const CAPTION = /^\p{Lu}\p{L}+\.? \d{1,2}(?:\.\d{1,2})? ?[:.] \p{Lu}/u
export const CAPTION_UNCASED = /^\p{Lo}[\p{Lo}\p{M}]{0,7} ?\d{1,2}(?:\.\d{1,2})?[:：] ?\p{Lo}/u
