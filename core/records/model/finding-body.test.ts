/*
 * Checks that a headline and a narrative are read from a body's Markdown, and that changing one of
 * them through `changedBody` leaves the other as it was.
 */
import { expect, test } from 'vitest'
import { shortTexts } from '../../../test/short-texts'
import { changedBody, onOneLine, splitFindingBody } from './finding-body'

// Closing signs go only after a blank: `F# ##` keeps its `F#`.
test.each([
  ['# Developers miss C#', 'Developers miss C#'],
  ['## Developers miss F# ##', 'Developers miss F#'],
  ['# Feedback #', 'Feedback'],
  ['Without a sign #', 'Without a sign #'],
  ['# ', ''],
  ['##', ''],
])('%s says “%s”', (line, headline) => {
  expect(splitFindingBody(`${line}\n\nWhy.\n`)).toEqual({ headline, narrative: 'Why.' })
})

test('what is typed as headline or narrative is read so, and the other one stays', () => {
  // Headlines are written on one line, so others wouldn't read back as typed.
  const titles = shortTexts(['a', ' ', '#'], 3).map(onOneLine).filter(Boolean)
  for (const body of shortTexts(['a', ' ', '#', '-', '\n'], 4)) {
    const { headline, narrative } = splitFindingBody(body)
    const read = (change: Parameters<typeof changedBody>[1]) =>
      splitFindingBody(changedBody(body, change, 'Untitled'))
    for (const typed of titles)
      expect(read({ headline: typed })).toEqual({ headline: typed, narrative })
    // `# a` would pass for the headline if a body without one didn't get "Untitled" first.
    for (const typed of ['', 'a', '# a'])
      expect(read({ narrative: typed })).toEqual({
        headline: headline || 'Untitled',
        narrative: typed,
      })
  }
})
