import { spawn } from 'node:child_process'
import { dirname } from 'node:path'
import { ReadableError } from '../../../core/base/errors'

const mac = process.platform === 'darwin'
const OPEN = mac ? 'open' : 'xdg-open'
/** Some desktops keep the command waiting while the file is open: by then it has worked. */
const PATIENCE_MS = 4000

/** What went wrong, or an empty text. */
function launch(args: string[]): Promise<string> {
  return new Promise((resolve) => {
    const child = spawn(OPEN, args, { detached: true, stdio: ['ignore', 'ignore', 'pipe'] })
    let errors = ''
    child.stderr.on('data', (piece: Buffer) => {
      errors = (errors + piece).slice(-1000)
    })
    child.on('error', () =>
      resolve('This system has no command to open files. Install xdg-utils, then try again.'),
    )
    child.on('exit', (code) =>
      resolve(code ? errors.trim() || 'No app on this system opens this kind of file.' : ''),
    )
    setTimeout(() => {
      child.unref()
      child.stderr.destroy()
      resolve('')
    }, PATIENCE_MS).unref()
  })
}

export const openWithDefault = (path: string): Promise<string> => launch([path])

export async function showInFolder(path: string): Promise<void> {
  const problem = await launch(mac ? ['-R', path] : [dirname(path)])
  if (problem) throw new ReadableError(problem)
}

/** `https:` only: other schemes can start programs. */
const isLink = (url: string): boolean => URL.canParse(url) && new URL(url).protocol === 'https:'

export function openInBrowser(url: string): void {
  if (isLink(url)) void launch([url])
}

/**
 * The same for a link that came to the browser behind the app. macOS would bring it there again: only
 * a new start of that browser finds the researcher's own windows.
 */
export function openLinkBeside(browser: string, url: string): void {
  const [app] = /^.+?\.app(?=\/)/.exec(browser) ?? []
  if (isLink(url)) void launch(mac && app ? ['-na', app, '--args', url] : [url])
}
