/*
 * Checks what is left on disk when a pull that stopped in a merge is undone after further work.
 * Different texts in `shared.json` on both sides make Ana's sync stop, while the rest of Ben's
 * changes already lies in her folder. She then writes, moves or deletes things before `undoPull`
 * runs. Ben's changes have to go, and what Ana did since has to stay, at the place it has without
 * the pull.
 */
import { readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { Teammate } from '../../../../test/git-team'
import {
  begin,
  notes,
  renameStudy,
  SESSION,
  STUDY,
  studies,
  studyTeam,
} from '../../../../test/study-team'
import { gitMergeView } from './open-merge'
import { undoPull } from './undo-pull'

/** Each starts git some hundred times, which a busy machine takes its time for. */
test('undoing a pull takes folders back, with what was written in them meanwhile', async () => {
  const [ana, ben] = await studyTeam()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.write('shared.json', 'Ben\n')
  await ben.sync()
  await ana.write('shared.json', 'Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['shared.json'] })
  const plan = '# Onboarding\n\nWhat we ask\n\nAnd why\n'
  // The Study already has Ben's name on Ana's disk, so she writes under first-use. The undo has to
  // carry this text back to onboarding.
  await ana.write('studies/first-use/plan/plan.md', plan)
  await undoPull(ana.repo)
  expect(await studies(ana)).toEqual(['onboarding'])
  expect(await readdir(join(ana.root, STUDY, 'plan'))).toEqual(['plan.md'])
  expect(await ana.read(`${STUDY}/plan/plan.md`)).toBe(plan)
  expect(await ana.read(`${SESSION}/recording.mp4`)).toContain('S01')
})

test('undoing a pull leaves the names and places that folders got since', async () => {
  const [ana, ben] = await studyTeam()
  // The index keeps ids, numbers and times apart: prices gets study-0, S10 and 10:00, trust gets
  // study-1, S11 and 10:01.
  for (const [n, name] of ['prices', 'trust'].entries()) {
    await ana.write(`studies/${name}/study.yaml`, `id: study-${n}\nname: ${name}\n`)
    await begin(ana, `studies/${name}/sessions/lee`, `S1${n}`, `2026-05-02T10:0${n}`)
  }
  await begin(ana, 'studies/prices/sessions/mia', 'S12', '2026-05-02T10:02')
  await ana.sync()
  await ben.sync()
  const move = ({ root }: Teammate, from: string, to: string) =>
    rename(join(root, 'studies', from), join(root, 'studies', to))
  await renameStudy(ben, 'first-use', 'First use')
  await move(ben, 'trust', 'faith')
  await ben.write('studies/prices/sessions/lee/notes.yaml', notes('b'))
  await ben.write('studies/costs/study.yaml', 'id: study-new\nname: Costs\n')
  await begin(ben, 'studies/costs/sessions/kim', 'S13', '2026-05-02T10:03')
  await ben.write('shared.json', 'Ben\n')
  await ben.sync()
  await ana.write('shared.json', 'Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['shared.json'] })

  await move(ana, 'prices', 'prices-2025')
  await gitMergeView(ana.repo) // the window looks in between
  await move(ana, 'first-use/sessions/kim', 'first-use/sessions/kim-1')
  await move(ana, 'prices-2025/sessions/lee', 'prices-2025/sessions/lee-1')
  // The Study costs came with the pull and goes with the undo, so mia needs another place. She is
  // expected back in prices, under the name that Study has by then.
  await move(ana, 'prices-2025/sessions/mia', 'costs/sessions/mia')
  // Faith is Ben's name for trust. As Ana deleted it, the undo must not bring it back under either
  // name.
  await rm(join(ana.root, 'studies/faith'), { recursive: true })
  await undoPull(ana.repo)
  const files = ['recording.mp4', 'session.yaml', 'transcript.yaml']
  const below = async (folder: string) => (await readdir(join(ana.root, folder))).sort()
  // What Ben brought is gone, and with it the Study that Mia was moved into.
  expect(await studies(ana)).toEqual(['onboarding', 'prices-2025'])
  expect(await below(`${STUDY}/sessions`)).toEqual(['kim-1'])
  // The Study gets its old name back while the Session keeps the one Ana gave it.
  expect(await below(`${STUDY}/sessions/kim-1`)).toEqual(['notes.yaml', ...files])
  expect(await below('studies/prices-2025/sessions')).toEqual(['lee-1', 'mia'])
  // Neither has notes.yaml: the Notes in lee were Ben's and leave with the pull, though the folder
  // was renamed twice over.
  for (const name of ['lee-1', 'mia'])
    expect(await below(`studies/prices-2025/sessions/${name}`)).toEqual(files)
})

test('undoing a pull leaves what was written anew where it had deleted something', async () => {
  const [ana, ben] = await studyTeam()
  await ben.write('shared.json', 'Ben\n')
  await rm(join(ben.root, STUDY), { recursive: true })
  await ben.sync()
  await ana.write('shared.json', 'Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['shared.json'] })
  await ana.write(`${STUDY}/plan/plan.md`, 'A new plan\n')
  // Another Study in its folder would get its Sessions.
  await ana.write(`${STUDY}/study.yaml`, 'id: study-b000000000\nname: Onboarding\n')
  await expect(undoPull(ana.repo)).rejects.toThrow('study.yaml was changed meanwhile')
  // The Study's own id is back, so its record no longer stands in the way of the one that returns.
  await ana.write(`${STUDY}/study.yaml`, 'id: study-a000000000\nname: Onboarding\n')
  // Works only because the refused attempt left the merge open; without one, `undoPull` throws at
  // once.
  await undoPull(ana.repo)
  expect(await ana.read(`${STUDY}/plan/plan.md`)).toBe('A new plan\n')
  // Ana wrote nothing here since the pull deleted it, so the earlier Notes return, unlike the plan
  // above.
  expect(await ana.read(`${SESSION}/notes.yaml`)).toBe(notes('a'))
  expect(await ana.read('shared.json')).toBe('Ana\n')
})
