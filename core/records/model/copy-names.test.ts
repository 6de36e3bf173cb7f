/*
 * Runs `conflictCopyName` over file names as drives write them, against one small folder and one
 * computer name. A row gives the drive that holds the Workspace, then the original and the maker
 * to expect, or nulls where the name is no copy.
 */
import { expect, test } from 'vitest'
import { conflictCopyName } from './copy-names'

/**
 * `my-plan.md` stands beside `plan.md` to show that a OneDrive name is cut from its last dash
 * backwards: in `my-plan-anas-pc`, `pc` is no machine, `anas-pc` is, and `my-plan.md` exists.
 */
const FOLDER = ['notes.yaml', 'plan.md', 'my-plan.md', 'Interview.md']

test.each([
  // name, the Workspace's drive, original, maker
  ["notes (Ben's conflicted copy 2024-05-01).yaml", null, 'notes.yaml', 'Ben'],
  [
    "notes (Ben's Mac’s conflicted copy 2024-05-01 (2)).yaml",
    'OneDrive',
    'notes.yaml',
    "Ben's Mac",
  ],
  ['plan (conflicted copy 2026-05-01).md', 'Dropbox', 'plan.md', null],
  ['plan (In Konflikt stehende Kopie von Ben Li 2026-05-01).md', null, 'plan.md', 'Ben Li'],
  ['plan (Copie en conflit de Ben 2026-05-01 (1)).md', null, 'plan.md', 'Ben'],
  ['plan (Copia en conflicto de Ben 2026-05-01).md', null, 'plan.md', 'Ben'],
  ['plan (Benの競合コピー 2026-05-01).md', null, 'plan.md', 'Ben'],
  ['plan (conflicted copy and what to do).md', null, null, null],
  ["other (Ben's conflicted copy).yaml", 'Dropbox', null, null],
  ["plan (Ana's conflicted copy) (Ben's conflicted copy).md", 'Dropbox', 'plan.md', 'Ben'],
  ['plan [Conflict].md', null, 'plan.md', null],
  ['plan(conflict) (1).md', 'Dropbox', 'plan.md', null],
  ['plan (1).md', 'Google Drive', 'plan.md', null],
  ['plan (1).md', 'iCloud Drive', null, null],
  ['plan 2.md', 'iCloud Drive', 'plan.md', null],
  ['plan 2.md', 'Google Drive', null, null],
  ['plan 1.md', 'iCloud Drive', null, null],
  ['notes-MacBook-Pro.yaml', 'OneDrive', 'notes.yaml', 'MacBook-Pro'],
  ['notes-MacBook-Pro-2.yaml', 'OneDrive', 'notes.yaml', 'MacBook-Pro'],
  ['my-plan-anas-pc.md', 'OneDrive', 'my-plan.md', 'anas-pc'],
  ['plan-draft.md', 'OneDrive', null, null],
  ['plan-pharmacy.md', 'OneDrive', null, null],
  ['plan-Anas-iMac.md', 'OneDrive', 'plan.md', 'Anas-iMac'],
  ['notes-MacBook-Pro.yaml', 'Dropbox', null, null],
])('%s in %s is a copy of %s', (name, drive, original, from) => {
  // "Ana’s PC" and `anas-pc` both become `anaspc` when compared, so that row needs no Mac in its
  // name.
  const found = conflictCopyName(name, (each) => FOLDER.includes(each), 'Ana’s PC', drive)
  expect(found && [found.original, found.from]).toEqual(original && [original, from])
})
