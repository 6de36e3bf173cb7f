/*
 * Builds a commit message from the paths of the changed files. Each path becomes a phrase of its
 * kind and the Session or Study around it, equal phrases merge, and a long list is cut short
 * before the author is added. Titles come from the records on disk under `root`.
 */
import { basename } from '../../base/text'
import { recordName } from '../record-title'
import type { PrivateCheck } from './private/private-check'

const MOST_PHRASES = 6

const BY_NAME: [name: RegExp, kind: string][] = [
  [/^notes\.ya?ml$/i, 'Notes'],
  [/^transcript\./i, 'Transcript'],
  [/^session\.ya?ml$/i, 'Session'],
  [/^study\.ya?ml$/i, 'Study'],
]

const BY_FOLDER: [folder: string, kind: string][] = [
  ['findings', 'Findings'],
  ['insights', 'Insights'],
  ['synthesis', 'Synthesis'],
  ['reports', 'Reports'],
  ['plan', 'Plan'],
  ['analyses', 'Analyses'],
  ['surveys', 'Surveys'],
  ['codebook', 'Codebook'],
  ['skills', 'Skills'],
]

/** What a file is to the researcher; its own name when it is nothing special. */
export function fileKind(path: string): string {
  const name = basename(path)
  const folders = path.split('/').slice(0, -1)
  // File names win over folders, so a `notes.yaml` below `plan` is Notes. Among folders the order
  // of the list decides, not the depth: `reports/findings/a.md` gives Findings.
  const known =
    BY_NAME.find(([pattern]) => pattern.test(name)) ??
    BY_FOLDER.find(([folder]) => folders.includes(folder))
  return known?.[1] ?? name
}

/** Says what changed and where: `Notes in Interview 3, Codebook (Ana)`. */
export async function commitMessage(
  root: string,
  files: readonly string[],
  author: string,
  isPrivate: PrivateCheck['isPrivate'],
): Promise<string> {
  const names = new Map<string, string>()
  const nameIn = async (file: string) => {
    const name = names.get(file) ?? (await recordName(root, file))
    names.set(file, name)
    return name
  }
  const phrase = async (path: string): Promise<string> => {
    const kind = fileKind(path)
    const session = /^studies\/[^/]+\/sessions\/[^/]+(?=\/)/.exec(path)?.[0]
    const study = /^studies\/[^/]+(?=\/)/.exec(path)?.[0]
    const [place, itself] = session
      ? [`${session}/session.yaml`, 'Session']
      : [study && `${study}/study.yaml`, 'Study']
    if (!place) return kind
    const name = await nameIn(place)
    return kind === itself ? `${kind} ${name}` : `${kind} in ${name}`
  }

  const phrases = new Set<string>()
  for (const path of files) {
    if (basename(path) === '.DS_Store') continue
    const text = await phrase(path)
    // The check sees the finished phrase, with the title in it. Phrases found private all turn
    // into the same word, so the set holds it once.
    phrases.add(isPrivate(text) ? 'Changes' : text)
  }
  if (phrases.size === 0) return "The Finder's .DS_Store files out of git"
  // The closing 'and … more' takes one of the six places: 8 phrases show 5 'and 3 more', 7 show 5
  // 'and 2 more'. It never says 'and 1 more'.
  const more = phrases.size > MOST_PHRASES ? phrases.size - MOST_PHRASES + 1 : 0
  const shown = [...phrases].slice(0, phrases.size - more)
  const text = [...shown, ...(more ? [`and ${more} more`] : [])].join(', ')
  return author ? `${text} (${author})` : text
}
