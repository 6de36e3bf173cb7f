/*
 * Saves a report as Word through the `report:save` request, once cancelled and once written. Its
 * study has a recording that is no film and a report that links to one note that exists and one
 * that doesn't, so that problems known beforehand can be told from those that the export itself
 * finds.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { refusal } from '../../test/refusal'
import { openAsWorkspace } from '../open-workspace'

const REPORT = 'studies/a/reports/r'
const NOTE =
  'notes:\n  - id: note-aaaaaaaaaa\n    anchor: { kind: transcript, start: 1, end: 2 }\n    text: ""\n    quote: Too dear.\n    tags: [code-clip]\n'

test('a report is saved where the researcher chooses, and only new problems are told', async () => {
  const { app, home, platform, window } = await appWithoutWindow()
  const save = (format: string) =>
    window.request('report:save', [REPORT, format]) as Promise<unknown>
  // Refused for its format although no Workspace is open yet: the format is looked at first.
  expect(await refusal(save('html'))).toBe('Reports export as PDF, PowerPoint or Word, not html.')
  const root = await folderWith({
    'studies/a/study.yaml': 'name: A\n',
    'studies/a/sessions/s/session.yaml':
      'id: S01\nname: Ana\nrecording: { file: recording.mp4, kind: video }\n',
    'studies/a/sessions/s/transcript.yaml': 'session: S01\nsegments: []\n',
    'studies/a/sessions/s/recording.mp4': 'no film',
    'studies/a/sessions/s/notes.yaml': NOTE,
    [`${REPORT}/report.md`]: '---\ntitle: Fées\n---\n\n[[note-aaaaaaaaaa]]\n\n[[note-gone]]\n',
  })
  await openAsWorkspace(app, root)
  const file = join(home, 'mine.docx')
  platform.script.pickSavePath.push(null, file)
  expect(await save('docx')).toBeNull()
  // The missing `note-gone` is known once the report is rendered, so it isn't told again. The clip
  // that can't be cut turns up while the file is made, so it is.
  expect(await save('docx')).toEqual({
    file,
    clips: 0,
    clipsFolder: null,
    problems: [expect.stringMatching(/^Clip 1 \(S01, 0:01\) couldn't be cut, so it shows/)],
  })
  // A .docx is a ZIP archive, which starts with these two letters.
  expect((await readFile(file)).subarray(0, 2).toString()).toBe('PK')
  expect(await readdir(home)).not.toContain('mine clips')
  // `find` gives the first call, the cancelled one. The title “Fées” has become `fees`.
  expect(platform.calls.find(([name]) => name === 'pickSavePath')?.[1]).toEqual({
    title: 'Export report as Word',
    path: join(platform.folders.downloads, 'fees.docx'),
    filter: { name: 'Word', extensions: ['docx'] },
  })
})
