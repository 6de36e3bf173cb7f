/*
 * Builds the sample from the app's own recordings and checks that its records fit together, that
 * stray files beside them change nothing, and that a failed or doubled request leaves the
 * documents folder tidy. The first two tests call buildSample on a Workspace they made; the last
 * goes through the window's request, and so through the choice of folder as well.
 */
import { cp, mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { builtInModules, createWorkspace, openWorkspace } from '../../core/index'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { temporaryFolder } from '../../test/temporary-workspace'
import { scriptedPlatform } from '../platform/scripted'
import { startApp } from '../start'
import { buildSample } from './build-sample'

const clips = fileURLToPath(new URL('../../resources/sample', import.meta.url))

test('the sample is a whole little study that holds together', async () => {
  const root = join(await temporaryFolder('documents'), 'Quillmoor Sample')
  const dataRoot = await temporaryFolder('data')
  const workspace = await createWorkspace(root, {
    modules: builtInModules,
    dataRoot,
    watch: false,
  })
  const study = await buildSample(workspace, clips)
  expect((await workspace.validate()).issues).toEqual([])

  // Every quote is what is said at its place.
  const { sessions } = await runResearch(workspace, 'readStudyNotes', study.id)
  const quotes = sessions.flatMap(({ session, notes }) => notes.map((note) => ({ session, note })))
  // Without the count, an empty result would pass the loop below unchecked. Nine is the length of
  // NOTES; the two Notes on tickets belong to no Session.
  expect(quotes).toHaveLength(9)
  for (const { session, note } of quotes) {
    const transcript = await runResearch(workspace, 'readTranscript', session.id)
    // An exact match on start works because addNotes copies it from the segment. If no line
    // matches, the checks below fail on undefined.
    const line = transcript?.segments.find(
      ({ start }) => note.anchor.kind === 'transcript' && start === note.anchor.start,
    )
    expect(line?.text).toContain(note.quote)
    expect(line?.speaker).toBe(session.attributes.role)
  }
  const { findings } = await runResearch(workspace, 'readSynthesis', study.id)
  // Each Finding is reduced to the first letters of its roles, so two in support and one against
  // read ssc. This pins the order of the evidence as well as its length.
  expect(findings.map(({ evidence }) => evidence.map(({ role }) => role[0]).join(''))).toEqual([
    'ssc',
    'sss',
    'sss',
  ])
  const cited = findings.flatMap(({ evidence }) => evidence.map(({ ref }) => ref))
  const resolved = await workspace.resolveEvidence(cited)
  // As a set, so one reference with another status is enough to fail.
  expect(new Set(resolved.map(({ status }) => status))).toEqual(new Set(['available']))

  // Empty although commands made the records, because buildSample removes the history's folder at
  // its end.
  expect(await workspace.history.list()).toEqual([])
  const manifest = await readFile(join(root, '.quillmoor/workspace.json'), 'utf8')
  expect(JSON.parse(manifest)).toMatchObject({ format: 1, sample: true })
  await workspace.close()
})

test('the files that macOS puts beside each one on a stick are no records', async () => {
  const root = join(await temporaryFolder('documents'), 'Quillmoor Sample')
  const dataRoot = await temporaryFolder('data')
  const options = { modules: builtInModules, dataRoot, watch: false }
  const workspace = await createWorkspace(root, options)
  const { id } = await buildSample(workspace, clips)
  await runResearch(workspace, 'createInsight', { statement: 'Setup stalls' })
  const shown = async (workspace: Workspace) => ({
    issues: (await workspace.validate()).issues,
    explorer: await workspace.explorer(),
    findings: await runResearch(workspace, 'readSynthesis', id),
    insights: await runResearch(workspace, 'listInsights'),
  })
  // Taken before closing. The Workspace is then opened anew, so what it shows has to come from a
  // folder with the extra files in it.
  const before = await shown(workspace)
  await workspace.close()
  // The listing is complete before the first write, so the new files get no companions of their
  // own. It includes folders and what is in .quillmoor; README.md, for one, gets ._README.md
  // beside it.
  for (const file of await readdir(root, { recursive: true }))
    await writeFile(
      join(root, dirname(file), `._${basename(file)}`),
      '\0\x05\x16\x07\0\x02\0\0Mac OS X',
    )
  const copied = await openWorkspace(root, options)
  expect(await shown(copied)).toEqual(before)
  await copied.close()
})

test('a sample that cannot be built leaves nothing, and never what is there already', async () => {
  const home = await temporaryFolder('home')
  const documents = join(home, 'Documents')
  await mkdir(documents)
  // A plain file holds the sample's name, so the folder has to become Quillmoor Sample 2.
  await writeFile(join(documents, 'Quillmoor Sample'), 'mine')
  const platform = scriptedPlatform(home)
  const app = await startApp(platform, join(home, 'data'), {})
  // The resources aren't in place yet. The Workspace's folder has been made by the time
  // sessions.json is missed, so there is something to clear away.
  await expect(platform.window?.request('workspace:openSample')).rejects.toThrow('sessions.json')
  expect(await readdir(documents)).toEqual(['Quillmoor Sample'])
  expect(app.workspace).toBeNull()

  await cp(clips, join(home, 'resources/sample'), { recursive: true })
  // Both requests go out before either is awaited, so the second gets the promise of the first.
  const doubleClick = [1, 2].map(() => platform.window?.request('workspace:openSample'))
  const second = { name: 'Quillmoor Sample 2' }
  expect(await Promise.all(doubleClick)).toMatchObject([second, second])
  // The file from before and one sample; a second build would have added a third entry.
  expect(await readdir(documents)).toHaveLength(2)
  await app.workspace?.close()
})
