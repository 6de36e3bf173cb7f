/*
 * Holds the instructions for agents to their word by following them. The worked examples are
 * written into a Workspace and validated, then the commands that the texts quote are run there
 * with example values for their placeholders. A second test checks the form of each skill: its
 * front matter, its stop words and the numbering of its steps.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { readYaml } from '../core/base/yaml'
import { splitSummary } from '../core/records/files/front-matter'
import { SKILL_NEEDS } from '../core/records/model/skill-needs'
import { GIT_INSTRUCTIONS, INSTRUCTIONS, RESEARCH_INSTRUCTIONS, SKILLS } from '../core/skills/texts'
import { exampleStudy } from '../test/example-study'
import { temporaryWorkspace } from '../test/temporary-workspace'
import { toolIn } from '../test/tool'

/** What stands in the texts for the reader's own. */
const EXAMPLES: [placeholder: string, example: string][] = [
  ['sessions/<session>', 'sessions/it-admin'],
  ['studies/<study>', 'studies/sso-setup'],
  ['<study>', 'studies/sso-setup'],
  ['<session>', 'S03'],
  ['report <folder>', 'report studies/sso-setup/reports/readout'],
  ['<folder>', 'studies/sso-setup/analyses/last-step'],
  ['<name>', 'readout'],
  ['<path>', 'studies/sso-setup'],
  ['<id or path>', 'S03'],
  ['<rq- id>', 'rq-admins-check-setup-5c06'],
  ['<qr- id>', 'qr-2b7f5j8sdk'],
  ['<attribute>', 'segment'],
  ['<file.pptx|file.docx>', 'readout.pptx'],
]

/** Commands that need the app, which isn't running here. */
const NEEDS_APP = /^(?:open|seek|sync)\b/
const TEXTS = [INSTRUCTIONS, GIT_INSTRUCTIONS, RESEARCH_INSTRUCTIONS, ...Object.values(SKILLS)]

/** Files that the texts show in full: the path, then the file between fences. */
const workedExamples = (text: string): [path: string, file: string][] =>
  [...text.matchAll(/`([^`\s]+\/[^`\s]+)`:\n\n```\w+\n([\s\S]*?)```\n/g)].map(([, path, file]) => [
    path!,
    file!,
  ])

test('the worked examples and commands of the skills hold in a real Workspace', async () => {
  const { workspace, root, dataRoot, write } = await temporaryWorkspace({ files: exampleStudy })
  await workspace.scaffold()
  const examples = TEXTS.flatMap(workedExamples)
  // Each opened fence must have been picked up as an example, or a block in another shape would go
  // unchecked.
  expect(examples).toHaveLength(TEXTS.join('').match(/^```\w+$/gm)!.length)
  for (const [path, file] of examples) await write(path, file)
  // Nothing listens at this socket, so commands that need the app end with code 3.
  const run = toolIn({
    cwd: root,
    env: { QUILLMOOR_DATA: dataRoot, QUILLMOOR_SOCKET: `${root}/none` },
  })
  // Also leaves the `questions` entry in the History that `undo` is given below.
  for (const study of ['sso-setup', 'booking-payment', 'booking-interviews-2023'])
    expect(await run(['questions', `studies/${study}`])).toMatchObject({ code: 0 })
  expect((await run(['validate'])).out).toEqual([expect.stringMatching(/no problems\.$/)])
  // The passages stand where the anchors say, not only somewhere near.
  const documents = examples.filter(([path]) => /sources\/.*notes\.yaml$/.test(path))
  // Without this count, a loop over no documents would pass.
  expect(documents).toHaveLength(2)
  for (const [path, file] of documents) {
    const { notes } = readYaml(file) as {
      notes: { anchor: Record<string, number>; quote: string }[]
    }
    const text = await readFile(`${root}/${path.replace('notes.yaml', 'source.md')}`, 'utf8')
    // `end` is exclusive, as in `slice`: an anchor from 4 to 9 covers five characters.
    for (const { anchor, quote } of notes) expect(text.slice(anchor.start, anchor.end)).toBe(quote)
  }

  const told = new Set(TEXTS.join('\n').match(/(?<=`)quillmoor [^`\n]+(?=`)/g))
  expect(told.size).toBeGreaterThan(30)
  const { out } = await run(['history'])
  const entry = /\S+/.exec(out.find((line) => line.includes('questions')) ?? '')?.[0] ?? ''
  // Undoing comes last: the others need the files.
  const isUndo = (command: string) => Number(command.includes('undo'))
  // The sort is stable, so the other commands keep the order in which the texts tell them.
  for (const command of [...told].sort((a, b) => isUndo(a) - isUndo(b))) {
    // Longer placeholders come first in `EXAMPLES`: replacing `<study>` before `studies/<study>`
    // would give `studies/studies/sso-setup`.
    const typed = [...EXAMPLES, ['<entry>', entry] as const].reduce(
      (text, [placeholder, example]) => text.replaceAll(placeholder, example),
      command.replace('quillmoor ', ''),
    )
    // Splits as a shell would for these texts: words in double quotes stay one argument and lose
    // the quotes.
    const args = typed.match(/"[^"]*"|\S+/g)!.map((word) => word.replaceAll('"', ''))
    const { code, err } = await run(args)
    const expected = NEEDS_APP.test(typed) ? 3 : 0
    // `err` may be any list; it is there to be shown when the code is wrong.
    expect([typed, code, err]).toEqual([typed, expected, expect.anything()])
  }
})

test('each skill says who it is, and stops with the words the app knows', () => {
  for (const [skill, text] of Object.entries(SKILLS)) {
    const about = readYaml(splitSummary(text).front ?? '') as Record<string, string>
    // The front matter holds exactly these two keys, and the name must equal the skill's key.
    expect(about).toEqual({ name: skill, description: expect.stringMatching(/\. Use when .+\.$/) })
    for (const { stop } of SKILL_NEEDS[skill] ?? [])
      expect([skill, text]).toEqual([skill, expect.stringContaining(stop)])
    // The first heading is the title, so index 1 is the first section.
    const headings = text.match(/^#{1,2} .+/gm)!
    expect(headings[1]).toBe('## Before you start')
    const steps = headings.filter((heading) => /^## \d/.test(heading))
    // `## 2. Write` loses three characters and parses as 2; the steps must count 1, 2, 3 without a
    // gap.
    expect(steps.map((heading) => Number.parseInt(heading.slice(3), 10))).toEqual(
      steps.map((_, index) => index + 1),
    )
    if (skill !== 'hello') expect(headings.at(-1)).toMatch(/^## \d\. Check and hand over$/)
  }
})
