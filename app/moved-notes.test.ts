import { expect, test } from 'vitest'
import { appWithoutWindow, folderWith, write } from '../test/app-without-window'
import { findingFiles, sessionFiles } from '../test/study-files'

test('a Finding that arrives keeps the evidence that is in a Session by now', async () => {
  const root = await folderWith({
    'studies/x/study.yaml': 'name: X\n',
    ...sessionFiles('x', 'S01', { a: 1 }),
  })
  const { app, window } = await appWithoutWindow()
  await window.request('workspace:openPath', [root])
  await window.request('workspace:scaffold')
  const [[path, text] = ['', '']] = Object.entries(findingFiles('x', 'f', { cited: '+src:a' }))
  await write(`${root}/${path}`, text)
  await expect
    .poll(() => app.workspace?.readFile(path))
    .toBe(text.replace('source-note', 'transcript-note'))
})
