import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../../test/git-team'
import { readYaml } from '../../../base/yaml'
import { finishGitMerge } from './finish-merge'
import { gitMergeView } from './open-merge'

/** Each starts git some dozen times, which a busy machine takes its time for. */
test('branches that were merged crosswise lose nothing, and ask where they were settled apart', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  const lines = (first: string, last: string) => `${first}1\n2\n3\n4\n${last}`
  const save = async (first: string, last: string, choice: string) => {
    await ana.write('plan.md', lines(first, last))
    await ana.write('choice.json', choice)
    await ana.run('add', '-A')
    await ana.run('commit', '-qm', choice)
  }
  await save('', '', 'Open')
  await ana.run('checkout', '-qb', 'team')
  await save('Ben\n', '', 'Ben')
  await ana.run('tag', 'ben')
  await ana.run('checkout', '-q', 'main')
  await save('', 'Ana\n', 'Ana')
  await ana.run('tag', 'ana')
  await ana.run('merge', '-q', '-X', 'ours', '-m', 'Merged', 'ben')
  await ana.run('checkout', '-q', 'team')
  await ana.run('merge', '-q', '-X', 'ours', '-m', 'Merged', 'ana')
  await ana.write('plan.md', lines('Ben\n', 'Ana\n').replace('3', 'Three'))
  await ana.run('commit', '-qam', 'Later')
  await ana.run('push', '-q', 'origin', 'team:main')
  await ana.run('checkout', '-q', 'main')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['choice.json'] })
  expect(await ana.read('plan.md')).toBe('Ben\n1\n2\nThree\n4\nAna\n')
  expect(await ana.read('choice.json')).toBe('Ana')
})

test('files that somebody wants merged in another way are, or wait', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  const attributes = ['*.log merge=union', '*.lock merge=ours', '*.svg -merge', '']
  await ana.write('.gitattributes', attributes.join('\n'))
  const files = ['a.log', 'b.lock', 'c.svg', 'd.js']
  for (const file of files) await ana.write(file, '1\n2\n3\n4\n')
  await ana.sync()
  await ben.sync()
  await ana.run('config', 'merge.ours.driver', 'true')
  for (const file of files) await ben.write(file, 'Ben\n2\n3\n4\n')
  await ben.sync()
  for (const file of files) await ana.write(file, `${file === 'a.log' ? 'Ana' : 1}\n2\n3\nAna\n`)
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['b.lock', 'c.svg'] })
  expect((await ana.read('a.log')).split('\n').sort().join(' ').trim()).toBe('2 3 Ana Ana Ben')
  expect(await ana.read('d.js')).toBe('Ben\n2\n3\nAna\n')
})

test('of two runs of one Analysis the later one holds, with what people wrote about its outputs', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  const folder = 'studies/prices/analyses/score'
  const run = async ({ write }: typeof ana, day: number, more = '') => {
    const output = `id: qr-a\n    n: ${day}\n    hash: h${day}\n${more}`
    const record = `script: s${day}\nrun:\n  at: 2026-05-0${day}T10:00:00Z\n  seconds: ${day}\n  outcome: ok\n`
    await write(`${folder}/analysis.yaml`, `${record}outputs:\n  - ${output}`)
    await write(`${folder}/outputs/score.csv`, `n\n${day}\n`)
    await write(`${folder}/outputs/score.png`, new Uint8Array([0, day]))
  }
  await run(ana, 1)
  await ana.sync()
  await ben.sync()
  await run(ana, 3)
  await run(ben, 2, '    description: Two people\n')
  for (const mate of [ana, ben, ana]) expect(await mate.sync()).toMatchObject({ ok: true })
  for (const { read } of [ana, ben]) {
    expect(await read(`${folder}/outputs/score.csv`)).toBe('n\n3\n')
    expect(await read(`${folder}/outputs/score.png`)).toBe('\0\u0003')
    const record = await read(`${folder}/analysis.yaml`)
    expect(record).toMatch(
      /script: s3\n.*seconds: 3\n.*n: 3\n *hash: h3\n *description: Two people/s,
    )
  }
})

test.each([
  { second: 'the old script again', texts: ['1', '1'], stays: ['2', '1'] },
  { second: 'another new script', texts: ['1', '3'], stays: ['1', '3'] },
])(
  'one ran a new script, then the other $second: record and files are of one run',
  async (each) => {
    const remote = await emptyRemote()
    const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
    const folder = 'studies/prices/analyses/score'
    const run = async ({ write }: typeof ana, day: number, texts: string[]) => {
      const names = ['a', 'b']
      const outputs = names
        .map((name, at) => `  - id: qr-${name}\n    hash: h${texts[at]}\n`)
        .join('')
      const record = `script: s${texts}\nrun:\n  at: 2026-05-0${day}T10:00:00Z\n  outcome: ok\noutputs:\n`
      await write(`${folder}/analysis.yaml`, record + outputs)
      for (const [at, name] of names.entries())
        await write(`${folder}/outputs/${name}.csv`, `n\n${texts[at]}\n`)
    }
    await run(ana, 1, ['1', '1'])
    await ana.sync()
    await ben.sync()
    await run(ana, 2, ['2', '1'])
    await run(ben, 3, each.texts)
    for (const mate of [ana, ben, ana]) expect(await mate.sync()).toMatchObject({ ok: true })
    for (const { read } of [ana, ben]) {
      const [a, b] = each.stays
      const record = await read(`${folder}/analysis.yaml`)
      expect(record).toMatch(new RegExp(`script: s${a},${b}\n.*hash: h${a}\n.*hash: h${b}\n`, 's'))
      expect(await read(`${folder}/outputs/a.csv`)).toBe(`n\n${a}\n`)
      expect(await read(`${folder}/outputs/b.csv`)).toBe(`n\n${b}\n`)
    }
  },
)

test.each(['Ana', 'Ben'])(
  'a code that one deletes while another tags with it keeps its name, also where %s picks',
  async (last) => {
    const remote = await emptyRemote()
    const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
    const codes = (names: string, values: string) =>
      `# Ours\ncodes: [${entries(names)}]\ndimensions: [{ id: dim-a, name: Mood, values: [${entries(values)}] }]\n`
    const entries = (names: string) =>
      [...names].map((name) => `{ id: code-${name}, name: Code ${name} }`).join(', ')
    const notes = (text: string, ...tags: string[]) =>
      `notes:\n${tags.map((tag, n) => `  - id: note-${n}\n    text: ${text}\n    tags: [ ${tag} ]\n`).join('')}`
    const [codebook, file] = ['codebook/codebook.yaml', 'studies/prices/sessions/kim/notes.yaml']
    await ana.write(codebook, codes('abc', 'xyz'))
    await ana.write(file, notes('Pays', 'code-a', 'code-x', 'code-c'))
    await ana.sync()
    await ben.sync()
    await ana.write(codebook, codes('c', 'z'))
    await ana.write(file, notes('Leaves', '', '', 'code-c'))
    await ben.write(file, notes('Stays', 'code-a', 'code-x', 'code-b, code-y, code-c'))
    const [first, second] = last === 'Ana' ? [ben, ana] : [ana, ben]
    await first.sync()
    expect(await second.sync()).toMatchObject({ kind: 'merge', files: [file] })
    const [waiting] = (await gitMergeView(second.repo))!.files
    const clashes = waiting?.kind === 'items' ? waiting.conflicts : []
    const picks = Object.fromEntries(clashes.map(({ key }) => [key, 'ours' as const]))
    const author = { name: last, email: '' }
    await finishGitMerge(second.repo, { [file]: picks }, author)
    const text = last === 'Ana' ? 'Leaves' : 'Stays'
    expect(readYaml(await second.read(file))).toEqual(
      readYaml(notes(text, '', '', 'code-b, code-y, code-c')),
    )
    expect(await second.read(codebook)).toMatch(/^# Ours\n/)
    expect(readYaml(await second.read(codebook))).toEqual(readYaml(codes('cb', 'zy')))
  },
)
