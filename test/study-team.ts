/*
 * Gives tests Ana and Ben with the same Study, and helpers that change it as a teammate would. Ana
 * writes all of it and syncs first; Ben gets it by syncing after her, so the order matters.
 */
import { readdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { type Teammate, teamAfter } from './git-team'

export const STUDY = 'studies/onboarding'
export const SESSION = `${STUDY}/sessions/kim`

/** Ana and Ben, who both have a Study with one Session in it. */
export const studyTeam = (): Promise<[Teammate, Teammate]> => teamAfter(beginStudy)

async function beginStudy(ana: Teammate, ben: Teammate): Promise<void> {
  await ana.write('.quillmoor/workspace.json', '{ "id": "ws-1" }\n')
  await ana.write(`${STUDY}/study.yaml`, 'id: study-a000000000\nname: Onboarding\n')
  await ana.write(`${STUDY}/plan/plan.md`, '# Onboarding\n\nWhat we ask\n')
  await begin(ana, SESSION, 'S01')
  await ana.write(`${SESSION}/notes.yaml`, notes('a'))
  await ana.sync()
  await ben.sync()
}

/**
 * `imported` goes into all three files: a second call with another date changes the transcript and
 * the recording, too, as a new import would.
 */
export async function begin(
  { write }: Teammate,
  folder: string,
  id: string,
  imported = '2026-05-01',
) {
  await write(`${folder}/session.yaml`, `id: ${id}\nname: Kim\nimported: ${imported}\n`)
  await write(`${folder}/transcript.yaml`, `segments:\n  - text: ${id} ${imported}\n`)
  await write(`${folder}/recording.mp4`, `${id} ${imported}`)
}

export const notes = (...ids: string[]) =>
  `notes:\n${ids.map((id) => `  - id: note-${id}\n    text: ${id}\n`).join('')}`

/**
 * The id stays the same while folder and name change, so it is still the same Study.
 */
export async function renameStudy(mate: Teammate, folder: string, name: string) {
  await rename(join(mate.root, STUDY), join(mate.root, 'studies', folder))
  await mate.write(`studies/${folder}/study.yaml`, `id: study-a000000000\nname: ${name}\n`)
}

export const studies = ({ root }: Teammate) => readdir(join(root, 'studies'))
