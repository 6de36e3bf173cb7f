/*
 * Checks which failures of a save `savingTo` puts into words for the researcher, first with a
 * folder that is really missing, then with errors made up in the shape of Node's.
 */
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { refusal } from '../../test/refusal'
import { temporaryFolder } from '../../test/temporary-workspace'
import { writeFileAtomic } from './atomic-file'
import { savingTo } from './saving-to'

test('a place that can’t be written to is told with what to do, and nothing else is taken for it', async () => {
  const folder = await temporaryFolder()
  const gone = join(folder, 'gone', 'fees.docx')
  expect(await refusal(savingTo(gone, () => writeFileAtomic(gone, '')))).toBe(
    `There is no folder ${join(folder, 'gone')}. Save to another one.`,
  )
  const file = join(folder, 'fees.docx')
  const refused = (code: string, path: string, syscall = 'open') =>
    refusal(
      savingTo(file, () => Promise.reject(Object.assign(new Error(code), { code, path, syscall }))),
    )
  const closed = `Nothing can be written in ${folder}. Save to another folder.`
  // The temporary name contains `fees`, the file's name without its ending, so the failure counts
  // as the file's own.
  expect(await refused('EACCES', join(folder, '.~fees.docx.0123456789ab.tmp'))).toBe(closed)
  expect(await refused('ENOENT', join(folder, 'fees clips'), 'mkdir')).toBe(closed)
  expect(await refused('EBUSY', file, 'rename')).toMatch(/^fees.docx is in use by another program/)
  // Nothing of `fees` is in `notes.yaml`: the error comes through unchanged.
  expect(await refused('EACCES', '/work/notes.yaml')).toBe('EACCES')
})
