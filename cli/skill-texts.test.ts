import { expect, test } from 'vitest'
import { GIT_INSTRUCTIONS, INSTRUCTIONS, RESEARCH_INSTRUCTIONS, SKILLS } from '../core/skills/texts'
import { analysisFiles, findingFiles, sessionFiles } from '../test/study-files'
import { temporaryWorkspace } from '../test/temporary-workspace'
import { toolIn } from '../test/tool'

/** What stands in the texts for the reader's own. */
const EXAMPLES: Record<string, string> = {
  '<study>': 'studies/a',
  '<session>': 'S01',
  '<path>': 'studies',
  '<folder>': 'studies/a/analyses/sums',
}

/** Commands that need the app, which isn't running here. */
const NEEDS_APP = /^quillmoor (?:open|seek|sync)\b/

test('every command that the skills tell agents to run works as it is told', async () => {
  const texts = [INSTRUCTIONS, GIT_INSTRUCTIONS, RESEARCH_INSTRUCTIONS, ...Object.values(SKILLS)]
  const told = new Set(texts.join('\n').match(/(?<=`|^\s*)quillmoor [^`\n]+(?=`|$)/gm))
  expect(told.size).toBeGreaterThan(5)
  const { root, dataRoot } = await temporaryWorkspace({
    files: {
      ...sessionFiles('a', 'S01', { a: 1 }),
      ...findingFiles('a', 'x', { cited: '+a' }),
      ...analysisFiles('a', 'sums', 'n', 1),
    },
  })
  const run = toolIn({ cwd: root, env: { QUILLMOOR_DATA: dataRoot } })
  for (const command of told) {
    const args = command
      .split(' ')
      .slice(1)
      .map((word) => EXAMPLES[word] ?? word)
    const { code, err } = await run(args)
    expect([command, code, err]).toEqual([
      command,
      NEEDS_APP.test(command) ? 3 : 0,
      expect.anything(),
    ])
  }
})
