import type { Range } from '../../../core/records/model/passages'

/** What a Note can be taken on, and the keyboard can be on: a block with words of its own, or a table's row. */
export const PARAGRAPH = '[data-paragraph]'

/** `current` is where the marked paragraph begins, `entry` that to which Tab leads. */
export const paragraphProps = (
  { start, end }: Range,
  current: number | null,
  entry: number | null,
) => ({
  'data-paragraph': `${start}-${end}`,
  tabIndex: start === entry ? 0 : -1,
  'aria-current': start === current || undefined,
})

export function rangeOfParagraph({ dataset }: HTMLElement): Range {
  const [start = 0, end = 0] = dataset.paragraph!.split('-').map(Number)
  return { start, end }
}
