import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { expect, test } from 'vitest'
import { withTypedBlanks } from './typed-blanks'

test('a blank stands before letters that Ghostscript writes as Chinese ones', () => {
  const item = { str: 'al\t昀椀nal\fde', transform: [10, 0, 0, 10, 0, 0], width: 50, height: 10 }
  const [read] = withTypedBlanks([item as unknown as TextItem])
  expect(read).toMatchObject({ str: 'al final de' })
})
