import { expect, test } from 'vitest'
import { programFiles } from './program-files'

const EXPORT =
  /^export (?:async |abstract )?(?:const|let|function\*?|class|interface|type|enum) (\w+)/gm

// An editor that adds an import by itself takes the first of two.
test('each exported name is one thing', () => {
  const homes = new Map<string, Set<string>>()
  for (const { file, text } of programFiles())
    for (const [, name] of text.matchAll(EXPORT))
      homes.set(name!, (homes.get(name!) ?? new Set()).add(file))
  const doubled = [...homes].filter(([, files]) => files.size > 1)
  expect(doubled.map(([name, files]) => `${name}: ${[...files].join(', ')}`)).toEqual([])
})
