/*
 * Fills a root folder with fixed files: studies with plan texts, and sessions that each get a
 * transcript, a description and one note. The exported ids and the path helper name the same files
 * that are written here, so callers needn't search the folder. A second call writes these files
 * anew but deletes nothing else.
 */
import { mkdir, utimes, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { formatTranscript } from '../../core/sessions/transcript/transcript-file'

export const studyIds = ['study-a000000000', 'study-b000000000', 'study-c000000000']
export const textNames = ['plan', 'ideas', 'log']
export const sessionIds = ['S01', 'S02', 'S03', 'S04', 'S05', 'S06', 'S07', 'S08', 'S09']

/** By its lines, a drive's copy is told from another text that has a similar name. */
const TEXT = ['# Text', '## Aims', '## Questions', '## People', '## Method', ''].join('\n\n')
/**
 * Starts run 0, 5, 10 up to 145, and each segment ends 4 after its start. Odd ones belong to
 * Berta, even ones have no speaker.
 */
const SEGMENTS = Array.from({ length: 30 }, (_, n) => ({
  start: n * 5,
  end: n * 5 + 4,
  speaker: n % 2 ? 'Berta' : null,
  text: `What she said ${n}`,
}))

/**
 * Sessions go round the studies in turn: S05 has index 4, and 4 % 3 + 1 puts it at
 * studies/study-2/sessions/s05.
 */
const sessionFolder = (n: number, id: string) =>
  `studies/study-${(n % studyIds.length) + 1}/sessions/${id.toLowerCase()}`
export const notesOf = (id: string): string =>
  `${sessionFolder(sessionIds.indexOf(id), id)}/notes.yaml`

/** A small Workspace, so that everybody meets in the same files; all have had them for long. */
export async function setScene(root: string): Promise<void> {
  const lastWeek = new Date(Date.now() - 7 * 24 * 60 * 60_000)
  const write = async (path: string, text: string) => {
    await mkdir(dirname(join(root, path)), { recursive: true })
    await writeFile(join(root, path), text)
    // Has to follow the write, which would set the time of change to now again.
    await utimes(join(root, path), lastWeek, lastWeek)
  }
  await write('.quillmoor/workspace.json', '{ "id": "ws-endurance", "format": 1 }\n')
  for (const [n, id] of studyIds.entries()) {
    const study = `studies/study-${n + 1}`
    await write(`${study}/study.yaml`, `id: ${id}\nname: Study ${n + 1}\n`)
    for (const name of textNames) await write(`${study}/plan/${name}.md`, TEXT)
  }
  for (const [n, id] of sessionIds.entries()) {
    const session = sessionFolder(n, id)
    await write(`${session}/transcript.yaml`, formatTranscript(id, { segments: SEGMENTS }))
    await write(`${session}/session.yaml`, `id: ${id}\nname: Interview ${n + 1}\n`)
    const note = `  - id: note-a00000000${n}\n    anchor: { kind: transcript, start: 1, end: 2 }\n`
    await write(`${session}/notes.yaml`, `notes:\n${note}    text: The first one\n    tags: []\n`)
  }
}
