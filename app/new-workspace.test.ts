/*
 * Checks how a name becomes the folder of a new Workspace, first with `newWorkspaceFolder` alone,
 * then through the window's request, which also makes a first Study.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { appWithoutWindow, folderWith } from '../test/app-without-window'
import { newWorkspaceFolder } from './new-workspace'

test.each([
  ['  Field work ', 'Field work'],
  ['empty', 'empty'],
  ['  ', 'The workspace needs a name.'],
  ['a/b', 'A workspace name can’t contain / or : or start with a dot.'],
  ['a:b', 'A workspace name can’t contain / or : or start with a dot.'],
  ['.hidden', 'A workspace name can’t contain / or : or start with a dot.'],
  ['taken', 'There is already a folder ‘taken’ there. Pick another name or location.'],
])('a new Workspace called %j', async (name, expected) => {
  // A folder that holds nothing but `.DS_Store` counts as free; one with a real file is taken.
  const parent = await folderWith({ 'empty/.DS_Store': '', 'taken/a.md': '' })
  // Gives the folder or the message of the refusal; cutting off the parent leaves just the name to
  // compare.
  const outcome = await newWorkspaceFolder(parent, name).catch((problem) => problem.message)
  expect(outcome.replace(`${parent}/`, '')).toBe(expected)
})

test('a Workspace is made with its first Study, unless that has no name', async () => {
  const { home, window } = await appWithoutWindow()
  for (const [name, study] of [
    ['One', ' Checkout '],
    ['Two', '  '],
  ]) {
    const info = await window.request('workspace:create', [home, name, study])
    expect(info).toMatchObject({ name, scaffolded: true, shared: null })
  }
  expect(await readFile(join(home, 'One/studies/checkout/study.yaml'), 'utf8')).toContain(
    'name: Checkout',
  )
  // Two has replaced One as the open Workspace. Its Study name was only spaces, so `createStudy`
  // wasn't run.
  expect(await window.request('workspace:tree')).toMatchObject({ name: 'Two' })
  expect(await window.request('module:run', ['research', 'listStudies'])).toEqual([])
})
