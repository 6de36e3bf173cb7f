import { chmod, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../../test/git-team'
import { temporaryFolder } from '../../../../test/temporary-workspace'

/** Each starts git some dozen times, which a busy machine takes its time for. */
/** A git program beside which an agent writes as soon as the merge has begun, once. */
async function gitBesideAgent(edit: string): Promise<string> {
  const program = join(await temporaryFolder(), 'git')
  const once = `[ -e '${program}.done' ] || { touch '${program}.done'; ${edit}; }`
  const script = `#!/bin/sh\nif [ "$1" = merge-base ]; then ${once}; fi\nexec git "$@"\n`
  await writeFile(program, script, { mode: 0o755 })
  return program
}

test('what is written while the team’s changes are merged stays', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  for (const path of ['a.md', 'b.md', 'c.md', 'd.md']) await ana.write(path, '1\n2\n3\n4\n')
  await ana.sync()
  await ben.sync()
  for (const path of ['a.md', 'b.md']) await ben.write(path, 'Ben\n1\n2\n3\n4\n')
  await ben.sync()
  await ana.write('a.md', '1\n2\n3\n4\nAna\n')
  // An agent writes right after the commit, and again in the middle of the merge.
  const early = 'if mkdir .git/wrote; then echo Early >> c.md; fi 2>/dev/null'
  await ana.write('.git/hooks/post-commit', `#!/bin/sh\n${early}\n`)
  await chmod(join(ana.root, '.git/hooks/post-commit'), 0o755)
  const agent = 'echo x > .~c.md.0123456789ab.tmp; echo Agent >> b.md; rm -f d.md'
  expect(await ana.sync([], await gitBesideAgent(agent))).toMatchObject({ ok: true })
  expect(await ana.read('a.md')).toBe('Ben\n1\n2\n3\n4\nAna\n')
  expect(await ana.read('b.md')).toBe('Ben\n1\n2\n3\n4\nAgent\n')
  expect(await ana.read('c.md')).toBe('1\n2\n3\n4\nEarly\n')
  expect(await ana.run('ls-files')).not.toContain('d.md')
  expect(await ana.run('status', '--porcelain', '-b')).toBe(
    '## main...origin/main\n?? .~c.md.0123456789ab.tmp\n',
  )
})

test('a correction as long as what it corrects, in the second of the last save, stays', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write('plan.md', 'Teh plan\n\nWho\n\nWhen\n')
  await ana.write('ideas.md', 'Ideas\n')
  await ana.sync()
  await ben.sync()
  await ben.write('plan.md', 'Teh plan\n\nWho\n\nWhen and where\n')
  await ben.sync()
  await ana.write('ideas.md', 'More ideas\n')
  const saved = '2026-05-01T10:00:00Z'
  await utimes(join(ana.root, 'plan.md'), new Date(saved), new Date(saved))
  await ana.run('config', 'core.trustctime', 'false')
  // An agent is at it while the merge is made, and all within one second.
  const edit = `printf 'The plan\\n\\nWho\\n\\nWhen\\n' > plan.md; touch -d ${saved} plan.md .git/index`
  expect(await ana.sync([], await gitBesideAgent(edit))).toMatchObject({ ok: true })
  expect(await ana.read('plan.md')).toBe('The plan\n\nWho\n\nWhen and where\n')
})
