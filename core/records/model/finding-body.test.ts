import { expect, test } from 'vitest'
import { findingBody, splitFindingBody } from './finding-body'

test.each([
  ['# Developers miss C#', 'Developers miss C#'],
  ['## Developers miss F# ##', 'Developers miss F#'],
  ['# Feedback #', 'Feedback'],
  ['Without a sign #', 'Without a sign #'],
])('%s says “%s”', (line, headline) => {
  expect(splitFindingBody(`${line}\n\nWhy.\n`)).toEqual({ headline, narrative: 'Why.' })
  expect(splitFindingBody(findingBody('Only C#', '')).headline).toBe('Only C#')
})
