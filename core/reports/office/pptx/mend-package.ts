import { posix } from 'node:path'
import { escapeHtml } from '../../../base/character-references'
import { writeZip, zipEntries } from '../../../reading/zip'
import type { MediaFiles } from '../media-files'
import { withFontHints } from './font-hints'

interface Written {
  /** Each slide's paragraphs. */
  notes: readonly (readonly string[])[]
  media: MediaFiles
  /** What stands in place of a clip, by its name. */
  alts: ReadonlyMap<string, string>
}

/** The name of the text that is its slide's title. */
export const TITLE = 'Title'

const THEME = 'ppt/theme/theme1.xml'
const NOTES_THEME = 'ppt/theme/theme2.xml'

/**
 * The writer's package as PowerPoint wants it. PowerPoint offers to repair a file
 * in which two shapes share an id, or two masters a theme, and a notes page that
 * says nothing only gets in the way.
 */
export function mendPackage(data: Uint8Array, { notes, media, alts }: Written): Uint8Array {
  const hasNotes = notes.some((paragraphs) => paragraphs.length > 0)
  const names = zipEntries(data).filter((name) => {
    const slide = /^ppt\/notesSlides\/.*notesSlide(\d+)\.xml/.exec(name)?.[1]
    if (slide) return notes[Number(slide) - 1]!.length > 0
    return !name.endsWith('/') && (hasNotes || !name.startsWith('ppt/notesMasters/'))
  })
  const known = new Set(hasNotes ? [...names, NOTES_THEME] : names)
  const entries = names.map((name) => {
    const entry = media.entry(data, name)
    const mend = mendsFor(name, { notes, alts, known })
    return mend ? { name, data: Buffer.from(mend(Buffer.from(entry.data).toString())) } : entry
  })
  if (hasNotes) entries.push({ ...media.entry(data, THEME), name: NOTES_THEME })
  return writeZip(entries)
}

interface Package extends Pick<Written, 'notes' | 'alts'> {
  known: ReadonlySet<string>
}

function mendsFor(name: string, { notes, alts, known }: Package): ((xml: string) => string) | null {
  const noted = /^ppt\/notesSlides\/notesSlide(\d+)\.xml$/.exec(name)?.[1]
  if (noted) return (xml) => withParagraphs(xml, notes[Number(noted) - 1]!)
  if (/^ppt\/slides\/slide\d+\.xml$/.test(name)) return (xml) => accessible(mendSlide(xml), alts)
  if (name.startsWith('ppt/theme/')) return withFontHints
  if (name.endsWith('.rels')) {
    const folder = posix.dirname(posix.dirname(name))
    const themed = name.startsWith('ppt/notesMasters/') ? withNotesTheme : (xml: string) => xml
    return (xml) => themed(withoutLost(xml, folder, known))
  }
  if (name === 'ppt/presentation.xml') return (xml) => notesMasterFirst(xml, known.has(NOTES_THEME))
  if (name === '[Content_Types].xml')
    return (xml) =>
      xml
        .replace(/<Override PartName="\/([^"]+)"[^>]*\/>/g, (part, path) =>
          path === THEME && known.has(NOTES_THEME)
            ? part + withNotesTheme(part)
            : known.has(path)
              ? part
              : '',
        )
        .replace('image/jpg', 'image/jpeg')
  return null
}

const withNotesTheme = (xml: string): string =>
  xml.replace(posix.basename(THEME), posix.basename(NOTES_THEME))

/** Without the links to files that are left out. */
const withoutLost = (xml: string, folder: string, known: ReadonlySet<string>): string =>
  xml.replace(/<Relationship [^>]*Target="([^"]+)"[^>]*\/>/g, (link, target) =>
    link.includes('TargetMode="External"') || known.has(posix.join(folder, target)) ? link : '',
  )

function mendSlide(xml: string): string {
  let id = 0
  return (
    withFontHints(xml)
      .replace(/<p:cNvPr id="\d+"/g, () => `<p:cNvPr id="${++id}"`)
      // A paragraph's properties stand once, before all its runs.
      .replace(/(?<=<\/a:r>)<a:pPr\b.*?<\/a:pPr>/gs, '')
  )
}

const DECORATIVE =
  '<a:extLst><a:ext uri="{C183D7F6-B498-43B3-948B-1728B52AA6E4}"><adec:decorative xmlns:adec="http://schemas.microsoft.com/office/drawing/2017/decorative" val="1"/></a:ext></a:extLst>'

/**
 * Public bodies refuse a deck in which PowerPoint's accessibility check finds anything:
 * a slide without a title, a clip, shape or table that says nothing, a table without a head.
 */
const accessible = (xml: string, alts: Written['alts']): string =>
  xml
    .replace(/<p:sp>.*?<\/p:sp>/gs, (shape) => {
      if (!shape.includes('<a:t>')) return shape.replace('</p:cNvPr>', `${DECORATIVE}$&`)
      return shape.includes(` name="${TITLE}"`)
        ? shape
            .replace(/<p:cNvSpPr[^>]*\/>/, '<p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr>')
            .replace('<p:nvPr></p:nvPr>', '<p:nvPr><p:ph type="title"/></p:nvPr>')
        : shape
    })
    .replace(
      / name="([^"]+)"(?=><a:hlinkClick r:id="" action="ppaction:\/\/media")/g,
      (named, name) => `${named} descr="${escapeHtml(alts.get(name) ?? name)}"`,
    )
    .replace(/<p:graphicFrame>.*?<\/a:tr>/gs, (table) => {
      const head = [...table.matchAll(/<a:t>([^<]+)/g)].map(([, text]) => text!.trim()).join(', ')
      return table
        .replace(
          /(?<=<p:cNvPr [^>]*)(?=\/?>)/,
          () => ` descr="Table: ${head.replaceAll('"', '&quot;')}"`,
        )
        .replace('<a:tblPr/>', '<a:tblPr firstRow="1"/>')
    })

const notesMasterFirst = (xml: string, hasNotes: boolean): string => {
  const list = /<p:notesMasterIdLst>.*?<\/p:notesMasterIdLst>/s.exec(xml)?.[0] ?? ''
  return xml.replace(list, '').replace('<p:sldIdLst>', () => `${hasNotes ? list : ''}<p:sldIdLst>`)
}

const withParagraphs = (xml: string, paragraphs: readonly string[]): string =>
  xml.replace(/<a:p>(?:(?!<a:fld).)*?<\/a:p>/s, () =>
    paragraphs
      .map((text) =>
        text
          ? `<a:p><a:r><a:rPr lang="en-US"/><a:t>${escapeHtml(text)}</a:t></a:r></a:p>`
          : '<a:p/>',
      )
      .join(''),
  )
