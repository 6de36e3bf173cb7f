/*
 * Checks that files end up under the right folder or name when one teammate renames, moves or
 * deletes something while the other still writes at the old place. The usual path is a shared
 * start from `studyTeam`, edits in both working copies, then one sync after the other, with the
 * results read from disk. The order of the syncs matters: the first one publishes its side, and
 * the second has to merge, so there 'ours' means whoever syncs last. Where a merge stops for a
 * pick, `finishGitMerge` has to settle it before the files are compared.
 */
import { mkdir, readdir, rename, rm, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import {
  begin,
  notes,
  renameStudy,
  SESSION,
  STUDY,
  studies,
  studyTeam,
} from '../../../../test/study-team'
import { pulledChanges } from '../pulled-changes'
import { finishGitMerge } from './finish-merge'
import { followFolders } from './follow-folders'

/** Each starts git some hundred times, which a busy machine takes its time for. */
const ANA = { name: 'Ana', email: 'ana@example.com' }

test('recordings and new Sessions go along when a teammate renames their Study', async () => {
  const [ana, ben] = await studyTeam()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.sync()
  // Ana hasn't pulled yet, so her new Session lands in the old folder, which Ben's side no longer
  // has.
  await begin(ana, `${STUDY}/sessions/lee`, 'S02')
  await ana.write(`${SESSION}/notes.yaml`, notes('a', 'b'))
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await studies(ana)).toEqual(['first-use'])
  // 'S0' fits both recordings, S01 of kim and S02 of lee. Kim's was there before the rename and
  // lee's came after it, so both ways into the new folder are covered.
  for (const name of ['kim', 'lee'])
    expect(await ana.read(`studies/first-use/sessions/${name}/recording.mp4`)).toContain('S0')
  await ben.sync()
  expect(await studies(ben)).toEqual(['first-use'])
  expect(await ben.read('studies/first-use/sessions/lee/session.yaml')).toContain('S02')
  expect(await ben.read('studies/first-use/sessions/kim/notes.yaml')).toBe(notes('a', 'b'))
  // The files that merely moved along with the folder aren't told one by one, only the file whose
  // text changed.
  const told = (await pulledChanges(ana.repo)).map(({ what, place }) => `${what} in ${place}`)
  expect(told).toEqual(['study.yaml in First use'])
  // What came before the new name is told where it lies now.
  expect((await pulledChanges(ben.repo)).map(({ place }) => place)).not.toContain('onboarding')
})

test('a folder that only got a capital keeps its files where a disk finds it by both names', async () => {
  const [ana] = await studyTeam()
  await symlink('onboarding', join(ana.root, 'studies/Onboarding')) // as a Mac's disk answers
  // Old and new name lead to the same folder here. Moving files across and then clearing the old
  // name would delete the very files that should stay.
  await followFolders(ana.repo, new Map([[STUDY, 'studies/Onboarding']]), 'HEAD')
  expect(await readdir(join(ana.root, SESSION))).toContain('recording.mp4')
})

test('a Session that moves to another Study leaves both Studies as they are', async () => {
  const [ana, ben] = await studyTeam()
  await ana.write('studies/prices/study.yaml', 'id: study-b000000000\nname: Prices\n')
  await ana.write('studies/prices/plan/plan.md', '# Prices\n\nWhat it costs\n')
  await ana.sync()
  await ben.sync()
  // `rename` doesn't create parent folders, and the new Study has no `sessions` yet.
  await mkdir(join(ana.root, 'studies/prices/sessions'))
  await rename(join(ana.root, SESSION), join(ana.root, 'studies/prices/sessions/kim'))
  await ana.sync()
  // Gives Ben a change of his own, so that his sync has to merge Ana's move instead of just taking
  // over her commit.
  await ben.write('shared.md', 'Ben\n')
  await ben.sync()
  await ana.sync()
  for (const mate of [ana, ben]) {
    // One Session that changes its Study must not pass for a rename of the whole Study: the plan
    // stays behind, and only kim is found under prices.
    expect(await studies(mate)).toEqual(['onboarding', 'prices'])
    expect(await mate.read(`${STUDY}/plan/plan.md`)).toContain('What we ask')
    expect(await mate.read('studies/prices/sessions/kim/notes.yaml')).toBe(notes('a'))
  }
  const told = (await pulledChanges(ben.repo)).map(({ what }) => what)
  expect(told).toContain('Kim moved to Prices')
})

test('an import that a pull overtook, and recordings after a pull in a terminal, find their Study', async () => {
  const [ana, ben] = await studyTeam()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.sync()
  // Plain git moves the files it tracks and leaves an ignored recording in the old folder. The
  // sync below gets no rename from the pull any more, and still has to bring kim's recording after
  // its Study.
  await ana.run('pull', '-q', 'origin', 'main')
  // Recreates the old Study folder after the pull, as an import does that began before it.
  await begin(ana, `${STUDY}/sessions/lee`, 'S02')
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await studies(ana)).toEqual(['first-use'])
  for (const name of ['kim', 'lee'])
    expect(await ana.read(`studies/first-use/sessions/${name}/recording.mp4`)).toContain('S0')
})

test('what a teammate writes in texts that were renamed or moved goes along', async () => {
  const [ana, ben] = await studyTeam()
  const texts = ['first', 'second', 'third']
  for (const name of texts) await ana.write(`${STUDY}/plan/${name}.md`, `# ${name}\n`)
  await ana.sync()
  await ben.sync()
  await mkdir(join(ana.root, STUDY, 'old'))
  // Two texts get a new name in their folder and one keeps its name in another folder, so both
  // kinds of move are merged in one sync.
  for (const [name, place] of [
    ['first', 'plan/one'],
    ['second', 'plan/two'],
    ['third', 'old/third'],
  ])
    await rename(join(ana.root, `${STUDY}/plan/${name}.md`), join(ana.root, STUDY, `${place}.md`))
  for (const name of texts) await ben.write(`${STUDY}/plan/${name}.md`, `# ${name}\n\nOf Ben\n`)
  await ben.sync()
  expect(await ana.sync()).toMatchObject({ ok: true })
  for (const place of ['plan/one', 'plan/two', 'old/third'])
    expect(await ana.read(`${STUDY}/${place}.md`)).toContain('Of Ben')
  // Ben's commit still has first.md, second.md and third.md. None of them may come back beside the
  // renamed texts.
  expect(await readdir(join(ana.root, STUDY, 'plan'))).toEqual(['one.md', 'plan.md', 'two.md'])
})

test('what is written in a text goes along with its new name, and never into another Session', async () => {
  const [ana, ben] = await studyTeam()
  await rename(join(ben.root, STUDY, 'plan/plan.md'), join(ben.root, STUDY, 'plan/guide.md'))
  await ben.write(`${STUDY}/plan/guide.md`, '# Guide\n\nWhat we ask\n')
  await rm(join(ben.root, SESSION), { recursive: true })
  // The new Session has the number of the deleted one and another date, so their transcripts are
  // alike enough for git to take one for a rename of the other.
  await begin(ben, `${STUDY}/sessions/lee`, 'S01', '2026-05-02')
  await ben.sync()
  // Ana adds at the end while Ben changed the heading. The lines between are untouched, so both
  // edits fit into guide.md without a pick.
  await ana.write(`${STUDY}/plan/plan.md`, '# Onboarding\n\nWhat we ask\n\nAnd why\n')
  await ana.write(`${SESSION}/transcript.yaml`, 'segments:\n  - text: S01 2026-05-01, corrected\n')
  // The pick is offered for the Session's folder as a whole, not for the transcript alone: Ben
  // deleted it and Ana wrote in it.
  expect(await ana.sync()).toMatchObject({ files: [SESSION] })
  await finishGitMerge(ana.repo, { [SESSION]: 'ours' }, ANA)
  expect(await ana.read(`${STUDY}/plan/guide.md`)).toBe('# Guide\n\nWhat we ask\n\nAnd why\n')
  expect(await readdir(join(ana.root, STUDY, 'plan'))).toEqual(['guide.md'])
  expect(await ana.read(`${STUDY}/sessions/lee/transcript.yaml`)).not.toContain('corrected')
})

test('two texts that one renamed and wrote on in have what the other wrote in each', async () => {
  const [ana, ben] = await studyTeam()
  const plan = (name: string) => `${STUDY}/plan/${name}.md`
  const text = (name: string, ...more: string[]) =>
    ['# Interviews', `What ${name} asks`, `When ${name} asks`, ...more, ''].join('\n\n')
  for (const name of ['first', 'second']) await ana.write(plan(name), text(name))
  await ana.sync()
  await ben.sync()
  // The new names sort the other way round: first becomes two, and second becomes one. Pairing old
  // and new texts by their order would give each the other's edits.
  for (const [name, now] of [
    ['first', 'two'],
    ['second', 'one'],
  ] as const) {
    await rename(join(ana.root, plan(name)), join(ana.root, plan(now)))
    await ana.write(plan(now), text(name, 'Of Ana'))
    // `replace` changes only the first match, so Ben edits the "What" line. The "When" line stays
    // between his edit and Ana's addition at the end, which keeps the two from clashing.
    await ben.write(plan(name), text(name).replace('What', 'Of Ben: what'))
  }
  await ana.sync()
  expect(await ben.sync()).toMatchObject({ ok: true })
  expect(await readdir(join(ben.root, STUDY, 'plan'))).toEqual(['one.md', 'plan.md', 'two.md'])
  // The `s` flag lets the dots run across line breaks, so this checks both edits and their order
  // in one text.
  expect(await ben.read(plan('two'))).toMatch(/Of Ben: what first.*When first.*Of Ana/s)
  expect(await ben.read(plan('one'))).toMatch(/Of Ben: what second.*When second.*Of Ana/s)
})

test('what is written in a text follows it through folders, and never into another Finding', async () => {
  const [ana, ben] = await studyTeam()
  const at = (path: string) => `${STUDY}/${path}.md`
  const text = (name: string, more = '') => `# ${name}\n\nWho ${name}\n\nWhy ${name}\n${more}`
  // Two Findings differ only in id and body. With one deleted and another added, git could take
  // the second for the first under a new name.
  const finding = (id: string, body: string) =>
    `---\nid: ${id}\nstatus: draft\nevidence:\n  - note-a\n---\n\n${body}\n`
  for (const name of ['guides/same', 'guides/tea', 'plan/bread'])
    await ana.write(at(name), text(name))
  await ana.write(at('synthesis/findings/one'), finding('fnd-1', 'Tea is late'))
  await ana.sync()
  await ben.sync()
  await rename(join(ana.root, STUDY, 'guides'), join(ana.root, STUDY, 'forms'))
  // Each row has the place after the folder's rename, the final place, and the name Ben still
  // knows. Tea goes from guides/tea to forms/tea with its folder, then to forms/hot tea.
  for (const [from, to, name] of [
    ['forms/tea', 'forms/hot tea', 'guides/tea'],
    ['plan/bread', 'forms/bread', 'plan/bread'],
  ] as const) {
    await rename(join(ana.root, at(from)), join(ana.root, at(to)))
    await ana.write(at(to), text(name, '\nOf Ana\n'))
    await ben.write(at(name), `Of Ben\n\n${text(name)}`)
  }
  await rm(join(ana.root, at('synthesis/findings/one')))
  await ana.write(at('synthesis/findings/two'), finding('fnd-2', 'Bread is dear'))
  await ben.write(at('synthesis/findings/one'), finding('fnd-1', 'Tea is late\n\nOf Ben'))
  await ana.sync()
  // A Finding is a single file, so the pick names the file. Ben wrote in it and Ana deleted it,
  // and 'ours' below keeps Ben's.
  expect(await ben.sync()).toMatchObject({ files: [at('synthesis/findings/one')] })
  await finishGitMerge(ben.repo, { [at('synthesis/findings/one')]: 'ours' }, ANA)
  for (const [place, name] of [
    ['forms/hot tea', 'guides/tea'],
    ['forms/bread', 'plan/bread'],
  ] as const)
    expect(await ben.read(at(place))).toBe(`Of Ben\n\n${text(name, '\nOf Ana\n')}`)
  expect(await ben.read(at('synthesis/findings/two'))).toBe(finding('fnd-2', 'Bread is dear'))
})

test('Sessions that a script imported at one time stay apart, whoever moves or deletes one', async () => {
  const [ana, ben] = await studyTeam()
  // With one time for the three Sessions, the time can't tell which is which.
  const time = '"2026-05-01T10:00:00.000Z"'
  const folder = (name: string) => `${STUDY}/sessions/${name}`
  for (const [n, name] of ['lee', 'noor', 'tom'].entries()) {
    await begin(ana, folder(name), `S1${n}`, time)
    await ana.write(`${folder(name)}/notes.yaml`, notes(name))
  }
  await ana.sync()
  await ben.sync()
  // Has to come before the next move, as a folder can't be renamed onto one that still has files.
  await rm(join(ana.root, folder('noor')), { recursive: true })
  // Lee now lies where noor was. Going by paths alone, Ben's Notes for lee would belong to a
  // deleted Session, and noor would merely look edited.
  await rename(join(ana.root, folder('lee')), join(ana.root, folder('noor')))
  await ana.sync()
  for (const name of ['lee', 'tom'])
    await ben.write(`${folder(name)}/notes.yaml`, notes(name, 'ben'))
  expect(await ben.sync()).toMatchObject({ ok: true })
  expect(await ben.read(`${folder('noor')}/notes.yaml`)).toBe(notes('lee', 'ben'))
  expect(await ben.read(`${folder('tom')}/notes.yaml`)).toBe(notes('tom', 'ben'))
})

test('Sessions that a script imported at one time can be numbered anew while others take Notes', async () => {
  const [ana, ben] = await studyTeam()
  const time = '"2026-05-01T10:00:00.000Z"'
  const folder = (name: string) => `${STUDY}/sessions/${name}`
  const names = ['lee', 'noor', 'tom']
  for (const [n, name] of names.entries()) {
    await begin(ana, folder(name), `S1${n}`, time)
    await ana.write(`${folder(name)}/notes.yaml`, notes(name))
  }
  await ana.sync()
  await ben.sync()
  for (const [n, name] of names.entries()) {
    const file = `${folder(name)}/session.yaml`
    // S10 becomes S11, S11 becomes S12 and S12 becomes S13. Lee thus gets the number noor had, at
    // the same time, and still must not be taken for noor.
    await ana.write(file, (await ana.read(file)).replace(`S1${n}`, `S1${n + 1}`))
    await ben.write(`${folder(name)}/notes.yaml`, notes(name, 'ben', name))
  }
  await ana.sync()
  expect(await ben.sync()).toMatchObject({ ok: true })
  for (const name of names)
    expect(await ben.read(`${folder(name)}/notes.yaml`)).toBe(notes(name, 'ben', name))
})
