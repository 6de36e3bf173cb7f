import { dirname } from 'node:path'
import { knowsLinks } from '../../system/knows-links'
import { gitStateFile } from './git-state'
import type { Repository } from './repository'
import { piecesOf } from './run-git'

const LINK = /^120000 \w+ 0\t/

/**
 * Git asks a disk only once, as it makes a repository, whether it knows links and rights. A folder
 * that was copied to another disk, such as a USB stick, may have lost its links: a Sync would delete
 * them for the whole team. On such a disk git keeps them as plain files. `repo` is at its top.
 */
export async function keepLinks(repo: Repository): Promise<void> {
  if ((await repo.isSet('core.symlinks')) === false) return
  if (await knowsLinks(dirname(await gitStateFile(repo, 'index')))) return
  for (const name of ['core.symlinks', 'core.filemode'])
    await repo.must(['config', '--local', name, 'false'])
  const listed = piecesOf((await repo.git(['ls-files', '-s', '-z'])).out)
  const links = listed.filter((piece) => LINK.test(piece)).map((piece) => piece.replace(LINK, ''))
  // What stands there stays.
  await repo.git(['checkout-index', '-q', '-z', '--stdin'], { input: links.join('\0') })
}
