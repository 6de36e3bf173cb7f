import { execFileSync } from 'node:child_process'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { xlsxOf } from '../../reading/tables/xlsx-writer'
import { findRscript } from '../r/rscript'
import { privateColumnsOf } from './private-columns'

const SPSS = `haven::write_sav(data.frame(Telefon = c("+49 30 1234567", "+49 40 7654321"), q1 = 1:2), commandArgs(TRUE)[1])`

test.each([
  ['a list of features', 'csv', 'Feature,Effort\nDark mode,3\nExport,2\n', []],
  ['a schedule', 'csv', 'Day,Slot,Participant\nMonday,10:00,P01\nTuesday,11:00,P02\n', []],
  ['a form nobody has filled in', 'csv', 'Name,E-mail\n', []],
  ['who comes when', 'csv', 'Participant,Slot\nKim Lee,10:00\nMo Ray,11:00\n', ['Participant']],
  [
    'an Excel export',
    'xlsx',
    xlsxOf([
      ['Mail', 'Age'],
      ['a@b.org', '30'],
    ]),
    ['Mail'],
  ],
  ['an SPSS export', 'sav', null, ['Telefon']],
  ['a damaged one', 'sav', 'x', null],
] as const)('what is private in %s', async (_, extension, content, headers) => {
  const file = join(await temporaryFolder(), `x.${extension}`)
  if (content === null) execFileSync(findRscript()!, ['-e', SPSS, file])
  else await writeFile(file, content)
  const columns = await privateColumnsOf(file)
  expect(columns?.map(({ header }) => header) ?? null).toEqual(headers)
})
