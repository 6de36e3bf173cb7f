/*
 * Checks which dropped files `knownFiles` recognises in a Study, once before and once after they
 * are imported. The files are really written to a folder outside the Workspace, since sizes and
 * contents get compared. Each match is told in a line: `=` for the same file, `~` for one that may
 * only share the name.
 */
import { stat, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import type { DropKind } from '../../documents/model/drop'
import { runResearch as run } from '../../records/run-research'

const STUDY = 'studies/calls'
const TALK = 'Ana: Where do you stop?\n\nBen: At the login.\n'
const PLAN = '# Plan\n\n## Research questions\n\n- Where do teams stop?\n- What brings them back?\n'

test('a Study knows the files that were taken in, whatever they are called by now', async () => {
  const { workspace, write } = await temporaryWorkspace({
    files: {
      [`${STUDY}/study.yaml`]: 'id: study-0123456789\nname: Calls\n',
      [`${STUDY}/sessions/film/session.yaml`]:
        'id: S09\nname: Film\nrecording: { file: recording.mp4, original: film.mp4, kind: video }\n',
      [`${STUDY}/sessions/film/recording.mp4`]: 'a film',
      [`${STUDY}/surveys/nps/dataset.yaml`]: 'id: ds-0123456789\nname: March\nfile: nps.csv\n',
    },
  })
  const folder = await temporaryFolder('drop')
  const file = async (name: string, text: string, kind: DropKind) => {
    const path = join(folder, name)
    await writeFile(path, text)
    return { path, name, size: (await stat(path)).size, kind }
  }
  // The order matters: the first four are taken out by position below and imported, the film and
  // the survey are not.
  const files = [
    await file('Ben.txt', TALK, 'transcript'),
    await file('visit.md', 'The list hangs on the fridge.', 'source'),
    await file('aims.md', PLAN, 'plan'),
    await file('guide.md', '# Guide\n\n## Start\n\nWho are you?\n', 'guide'),
    await file('film.mp4', 'a film', 'recording'),
    await file('nps.csv', 'a,b\n1,2\n', 'survey'),
  ]
  // Reads `files` anew at each call, so the one pushed later is asked about too.
  const known = async () => {
    const found = await run(workspace, 'knownFiles', STUDY, files)
    return Object.entries(found).map(
      ([path, { as, isSame }]) => `${basename(path)}${isSame ? ' = ' : ' ~ '}${as}`,
    )
  }
  // The film matches by its original name and its size, though it is stored as `recording.mp4`.
  // For the survey only the name speaks.
  expect(await known()).toEqual(['film.mp4 = Film', 'nps.csv ~ March'])

  const [talk, visit, plan, guide] = files.map(({ path }) => ({ study: STUDY, source: path }))
  await run(workspace, 'importSession', { ...talk!, name: 'Talk', mode: 'copy' })
  await run(workspace, 'importSource', { ...visit!, title: 'Visit' })
  await run(workspace, 'importPlanDoc', { ...plan!, kind: 'plan' })
  await run(workspace, 'importPlanDoc', { ...guide!, kind: 'guide' })
  // What was added since stays; another text of the same length is another file.
  await write(`${STUDY}/plan/plan.md`, `${await workspace.readFile(`${STUDY}/plan/plan.md`)}\nMore`)
  // Ben and Eva have three letters each, so the size lets this file through and only the hashes
  // tell it from Ben's. It is therefore missing from the list below.
  files.push(await file('Eva.txt', TALK.replace('Ben', 'Eva'), 'transcript'))
  expect(await known()).toEqual([
    'Ben.txt = Talk',
    'visit.md = Visit',
    'aims.md = plan.md',
    'guide.md = discussion-guide.md',
    'film.mp4 = Film',
    'nps.csv ~ March',
  ])
})
