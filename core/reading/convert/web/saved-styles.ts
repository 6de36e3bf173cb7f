import { dirname, join } from 'node:path'
import { readFile } from '../../../system/read-file'
import { textOfBytes } from '../../foreign-text'
import { decodeHtml } from './html-references'
import { htmlAttribute } from './html-tokens'

const LINK = /<link\b([^<>]*)>/gi
/** In a folder beside the page, and nowhere else. */
const BESIDE = /^(?:\.\/)?((?!\.)[^/\\:]+\/(?!\.)[^/\\:]+)$/

/**
 * A browser that saves a page whole puts its styles into a folder beside it. Without them nobody knows what the page
 * hides, such as the dialogs and menus that weren't open.
 */
export async function withSavedStyles(html: string, file: string): Promise<string> {
  const links = Array.from(html.matchAll(LINK), ([link, attributes]) => ({
    link,
    attributes: attributes!,
  }))
  let page = html
  for (const { link, attributes } of links) {
    const path =
      htmlAttribute(attributes, 'rel').toLowerCase() === 'stylesheet' && pathOf(attributes)
    const styles = path ? await readFile(join(dirname(file), path)).catch(() => null) : null
    if (!styles) continue
    // Its media, as "print", hold for the styles.
    const text = textOfBytes(styles).replaceAll('</', '')
    page = page.replace(link, () => `<style ${attributes}>${text}</style>`)
  }
  return page
}

function pathOf(attributes: string): string | null {
  try {
    const address = decodeURIComponent(decodeHtml(htmlAttribute(attributes, 'href')))
    return BESIDE.exec(address)?.[1] ?? null
  } catch {
    return null
  }
}
