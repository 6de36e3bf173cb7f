import { isLeftByPrograms } from '../../base/left-by-programs'
import { compareTitles, extensionOf, withoutExtension } from '../../base/text'
import { whereaboutsOf } from '../../kernel/cloud-files'
import { seenInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { findStudy } from '../../records/studies/list-studies'
import type { LooseFile } from '../model/import'
import { MEDIA_EXTENSIONS } from '../model/recording-formats'
import { SESSIONS } from '../model/session'

const PARTIAL = /\.(tmp|part|partial|download|crdownload|icloud)$/i
const CONFLICT = /conflicted copy|[[(][^\])]*conflict[^\])]*[\])]/i

/** Whether a name is a file somebody put there, and not a program's own or one on its way. */
export const isLooseName = (name: string): boolean =>
  !isLeftByPrograms(name) && !PARTIAL.test(name) && !CONFLICT.test(name)

/** "Copy of" as file managers and drives put it before a name, in ten languages. */
const COPY_PREFIX =
  /^(copy of|kopie von|copie de|copia de|copia di|cópia de|kopie van|kopia av|kopi af|kopi av) +/i

export function looseSessionName(file: string): string {
  const isMedia = MEDIA_EXTENSIONS.includes(extensionOf(file).slice(1))
  const name = (isMedia ? withoutExtension(file) : file).normalize('NFC').trim()
  return name.replace(COPY_PREFIX, '').trim() || name
}

/** Files dropped straight into a Study's `sessions` folder. */
export async function looseFiles(workspace: Workspace, ref: string): Promise<LooseFile[]> {
  const study = await findStudy(workspace, ref)
  const sessions = `${study.path}/${SESSIONS}`
  const entries = await workspace.list(sessions)
  const loose = entries.filter(({ kind, name }) => kind === 'file' && isLooseName(name))
  const files = await Promise.all(
    loose.map(async ({ name, path }) => {
      const { file, found } = await seenInside(workspace.root, path)
      if (!found) return []
      const downloading = whereaboutsOf(file, found) !== 'here'
      return [{ name, path, size: found.size, downloading, sessionName: looseSessionName(name) }]
    }),
  )
  return files.flat().sort((a, b) => compareTitles(a.name, b.name))
}
