import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import type { Teammate } from '../../../../test/git-team'
import { begin, notes, renameStudy, SESSION, STUDY, studyTeam } from '../../../../test/study-team'

/** Each starts git some hundred times, which a busy machine takes its time for. */
test('two Sessions that were begun at once under one name are two', async () => {
  const [ana, ben] = await studyTeam()
  const place = `${STUDY}/sessions/lee`
  await begin(ben, place, 'S02', '2026-05-02T10:00')
  await ben.sync()
  await begin(ana, place, 'S02', '2026-05-02T10:01')
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.read(`${place}/session.yaml`)).toContain('10:00')
  expect(await ana.read(`${place}-2/session.yaml`)).toContain('10:01')
  expect(await ana.read(`${place}-2/recording.mp4`)).toContain('10:01')
  expect(await readdir(join(ana.root, place))).not.toContain('recording.mp4')
})

test('a Session that is renamed to a folder with a teammate’s loose Notes gets one of its own', async () => {
  const [ana, ben] = await studyTeam()
  await renameStudy(ben, 'first-use', 'First use')
  const sessions = 'studies/first-use/sessions'
  await ben.write(`${sessions}/mia/notes.yaml`, notes('b'))
  await ben.sync()
  await rename(join(ana.root, SESSION), join(ana.root, STUDY, 'sessions/mia'))
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.read(`${sessions}/mia/notes.yaml`)).toBe(notes('b'))
  expect(await ana.read(`${sessions}/mia-2/notes.yaml`)).toBe(notes('a'))
  expect(await ana.read(`${sessions}/mia-2/recording.mp4`)).toContain('S01')
})

/** Each has a Study of its own, so that one Sync merges them all. */
test('nobody is asked, and all is whole, where two want one name or one moves what another is at', async () => {
  const [ana, ben] = await studyTeam()
  const names = ['yearly', 'calls', 'visits', 'prices', 'costs', 'trust', 'old', 'kept']
  for (const [n, name] of names.entries()) {
    const study = `studies/${name}`
    await ana.write(`${study}/study.yaml`, `id: study-${n}\nname: ${name}\n`)
    await ana.write(`${study}/plan/plan.md`, `# ${name}\n`)
    await begin(ana, `${study}/sessions/kim`, `S1${n}`, `2026-05-02T10:0${n}`)
    await ana.write(`${study}/sessions/kim/notes.yaml`, notes('a'))
  }
  await ana.sync()
  await ben.sync()
  const move = async ({ root }: Teammate, from: string, to: string) => {
    await mkdir(dirname(join(root, 'studies', to)), { recursive: true })
    await rename(join(root, 'studies', from), join(root, 'studies', to))
  }
  const kim = 'sessions/kim'

  // A Study is begun under the old name of one that a teammate writes in.
  await move(ana, 'yearly', 'yearly-2025')
  await ana.write('studies/yearly/study.yaml', 'id: study-new\nname: yearly\n')
  await ana.write('studies/yearly/plan/plan.md', '# Anew\n')
  await ben.write('studies/yearly/plan/plan.md', '# yearly\n\nOf Ben\n')
  await begin(ben, 'studies/yearly/sessions/lee', 'S20')
  // A Session is imported under the old name of one that a teammate writes in.
  await move(ana, `calls/${kim}`, `calls/${kim}-1`)
  await begin(ana, `studies/calls/${kim}`, 'S21', '2026-05-03T10:00')
  await ben.write(`studies/calls/${kim}/notes.yaml`, notes('a', 'b'))
  // A Session takes the place of a deleted one.
  await rm(join(ana.root, `studies/visits/${kim}`), { recursive: true })
  await begin(ana, `studies/visits/${kim}`, 'S12', '2026-05-03T10:01')
  // Two Studies get each other’s names.
  await move(ana, 'prices', 'between')
  await move(ana, 'costs', 'prices')
  await move(ana, 'between', 'costs')
  await ben.write('studies/prices/plan/plan.md', '# prices\n\nOf Ben\n')
  await ben.write(`studies/costs/${kim}/notes.yaml`, notes('a', 'c'))
  // A Study is renamed to what a teammate calls a new one.
  await move(ana, 'trust', 'faith')
  await ben.write(`studies/trust/${kim}/notes.yaml`, notes('a', 'd'))
  await ben.write('studies/faith/study.yaml', 'id: study-other\nname: faith\n')
  // A Session is moved out of a Study that a teammate deletes.
  await rm(join(ana.root, 'studies/old'), { recursive: true })
  await move(ben, `old/${kim}`, 'kept/sessions/old-kim')
  // A file has the name of a teammate’s folder.
  await ana.write('ideas', 'Of Ana\n')
  await ben.write('ideas/one.md', 'Of Ben\n')
  // Two files differ in a capital, and one of the two works on a Mac.
  await ana.run('config', 'core.ignorecase', 'true')
  await ana.write('people.md', 'Of Ana\n')
  await ben.write('People.md', 'Of Ben\n')

  for (const mate of [ben, ana, ben]) expect(await mate.sync()).toMatchObject({ ok: true })
  for (const [path, text] of [
    ['studies/yearly/plan/plan.md', '# Anew\n'],
    ['studies/yearly-2025/plan/plan.md', 'Of Ben\n'],
    ['studies/yearly-2025/sessions/lee/session.yaml', 'id: S20\n'],
    [`studies/calls/${kim}-1/notes.yaml`, notes('a', 'b')],
    [`studies/calls/${kim}/transcript.yaml`, 'S21'],
    [`studies/visits/${kim}/transcript.yaml`, '2026-05-03T10:01'],
    ['studies/costs/plan/plan.md', 'Of Ben\n'],
    [`studies/prices/${kim}/notes.yaml`, notes('a', 'c')],
    [`studies/faith/${kim}/notes.yaml`, notes('a', 'd')],
    ['studies/faith-2/study.yaml', 'study-other'],
    ['studies/kept/sessions/old-kim/notes.yaml', notes('a')],
    ['ideas-2', 'Of Ana\n'],
    ['ideas/one.md', 'Of Ben\n'],
    ['people.md', 'Of Ana\n'],
    ['People-2.md', 'Of Ben\n'],
  ])
    for (const mate of [ana, ben]) expect(await mate.read(path!), path).toContain(text)
  expect(await ana.run('ls-files')).toBe(await ben.run('ls-files'))
})
