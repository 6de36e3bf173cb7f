/*
 * Reads the sources of the core's model files as text and checks the command interfaces in them: a
 * method that changes something names a `from` parameter or takes a `TranscriptEdit`, unless
 * `CHOICES` lists it.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const CORE = join(import.meta.dirname, '../..')
/**
 * Two blanks of indentation keep it to an interface's own members. The parameters end at the first
 * `)`.
 */
const WRITER = /^ {2}((?:describe|edit|rename|save|set|update|write)\w*)\(([^)]*)\)/gm

/** They set a single choice, where the last one holds, or write a file of their own. */
const CHOICES = [
  'saveConsole',
  'setBrandLogo',
  'setGuideQuestion',
  'setReportOptions',
  'setSessionDate',
  'setSessionStakeholder',
  'setSourceDate',
]

test('whoever changes a text or a list says what it started from', async () => {
  const files = await readdir(CORE, { recursive: true })
  const models = files.filter((path) => /model[/\\][^/\\]+(?<!\.test)\.ts$/.test(path))
  const texts = await Promise.all(models.map((path) => readFile(join(CORE, path), 'utf8')))
  const interfaces = texts.flatMap(
    (text) => text.match(/^export interface \w+Commands\b.*?^}/gms) ?? [],
  )
  const writers = interfaces.flatMap((text) => [...text.matchAll(WRITER)])
  // The seven choices alone would satisfy the last check, so some other writer must be found too.
  expect(writers.length).toBeGreaterThan(CHOICES.length)
  const silent = writers.filter(
    ([, , parameters = '']) => !/\bfrom\b|TranscriptEdit/.test(parameters),
  )
  // Sorted names are compared, so `CHOICES` has to stay in alphabetical order.
  expect(silent.map(([, name]) => name).sort()).toEqual(CHOICES)
})
