/*
 * Drives the `analysis:saveOutput` request from end to end, with a real folder on disk and a
 * platform whose file picker gives scripted answers. It covers both refusals, a save and a cancel,
 * then checks what the picker was asked.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { refusal } from '../../test/refusal'
import { openAsWorkspace } from '../open-workspace'

const FOLDER = 'studies/a/analyses/fees'

test('an output is saved where the researcher chooses', async () => {
  const { app, home, platform, window } = await appWithoutWindow()
  const root = await folderWith({
    'studies/a/study.yaml': 'name: A\n',
    [`${FOLDER}/analysis.R`]: '',
    [`${FOLDER}/analysis.yaml`]: 'outputs: [{ id: qr-1, title: Fees, files: [outputs/t.csv] }]\n',
    [`${FOLDER}/outputs/t.csv`]: 'a\n1\n',
  })
  const save = (format: string) =>
    window.request('analysis:saveOutput', [FOLDER, 'qr-1', format]) as Promise<unknown>
  // No Workspace is open yet, so these two refusals pin the order of checks: a wrong format is
  // told first, a missing Workspace after it.
  expect(await refusal(save('pdf'))).toBe('An output saves as PNG, SVG, CSV or Excel, not pdf.')
  expect(await refusal(save('csv'))).toBe('No Workspace is open')
  await openAsWorkspace(app, root)
  const file = join(home, 'mine.csv')
  // The picker takes its answers in this order: the CSV gets a path, the Excel file a cancel.
  platform.script.pickSavePath.push(file, null)
  expect([await save('csv'), await save('xlsx')]).toEqual([file, null])
  expect(await readFile(file, 'utf8')).toBe('a\n1\n')
  // Exactly two calls: the refused saves ended before the picker.
  expect(
    platform.calls.flatMap(([name, picker]) => (name === 'pickSavePath' ? [picker] : [])),
  ).toEqual([
    {
      title: 'Export output',
      path: join(platform.folders.downloads, 'Fees.csv'),
      filter: { name: 'CSV', extensions: ['csv'] },
    },
    expect.objectContaining({ filter: { name: 'Excel workbook', extensions: ['xlsx'] } }),
  ])
})
