/*
 * Writes a report as a Word file. The cover and the sections become blocks through one shared
 * WordWriter, which also gathers what the whole file needs, such as its media and whether pages
 * are named. The docx library packs these into an archive, which is then written anew with its
 * entries in a fixed order and its own font table. Each section starts with a bookmark that links
 * point to, and its parts go one by one to the builder for their kind.
 */
import {
  AlignmentType,
  Bookmark,
  Document,
  Footer,
  type ILevelsOptions,
  type IPropertiesOptions,
  LevelFormat,
  LineRuleType,
  Packer,
  Paragraph,
} from 'docx'
import { writeZip, zipEntries } from '../../../reading/zip'
import { sectionHref, sectionTop } from '../../model/headings'
import { coverDate, coverKicker, pageFoot } from '../../model/part-texts'
import type { ReportModel, ReportPart } from '../../model/report-model'
import { documentOrder, slideHead } from '../../model/slide-layout'
import { INK, LINE, MONO, MUTED } from '../office-look'
import type { Clips, OfficeImage, Visuals } from '../office-media'
import { clean, spellingLanguage, withoutLoneWord } from '../office-text'
import { actionBlocks, findingBlocks, sampleBlocks } from './box-blocks'
import { imageBlocks, outputBlocks } from './output-blocks'
import { questionBlocks, questionsBlocks } from './question-blocks'
import { clipBlocks, quoteBlocks } from './quote-blocks'
import { type Block, textBlocks } from './text-blocks'
import { withWholeTables } from './whole-tables'
import { eastAsianFont, fontTable, wordFont } from './word-fonts'
import { type WordLook, wordLook } from './word-look'
import { halfPoints, PAGE, twips } from './word-page'
import { TAB } from './word-runs'
import { BULLET_LIST, LIST_LEVELS, NUMBERS, WordWriter } from './word-text'

/**
 * Clips are keyed by their number; visuals by an image's path or an output's id.
 */
interface Media {
  clips: Clips
  visuals: Visuals
}

/** By these, other programs tell a Word file from other archives. */
const FIRST = ['[Content_Types].xml', '_rels/.rels']
const FONT_TABLE = 'word/fontTable.xml'

/** The report as a Word document: a cover at the top of the first page, then its sections. */
export async function reportDocx(
  model: ReportModel,
  logo: OfficeImage | null,
  media: Media,
): Promise<Uint8Array> {
  const look = wordLook(model)
  const word = new WordWriter(look, model.problems)
  const margin = twips(PAGE.margin)
  // Must come before the Document: building the blocks settles word.namesPages, which is read
  // there. Sections are counted from 0 in leftOut and from 1 in bookmarks, so withWholeTables has
  // to keep their number and order.
  const children = [
    ...coverOf(model, logo, word),
    ...withWholeTables(model.sections).flatMap((parts, index) => [
      bookmark(index + 1),
      // What a slide had no room for has it here.
      ...sectionBlocks([...parts, ...(model.leftOut.get(index) ?? [])], media, word),
    ]),
  ]
  const document = new Document({
    title: clean(model.title),
    subject: clean(model.subtitle || model.study),
    creator: 'Quillmoor',
    lastModifiedBy: 'Quillmoor',
    // Only Word knows the pages; it asks whoever opens the file whether it may fill them in.
    features: { updateFields: word.namesPages },
    styles: stylesOf(look, model.language),
    numbering: { config: LISTS },
    sections: [
      {
        properties: {
          page: {
            size: { width: twips(PAGE.w), height: twips(PAGE.h) },
            margin: {
              top: margin,
              right: margin,
              bottom: margin,
              left: margin,
              footer: twips(PAGE.footer),
            },
          },
        },
        footers: { default: new Footer({ children: [footOf(model, word)] }) },
        children,
      },
    ],
  })
  const written = await Packer.toBuffer(document)
  // A set keeps the order in which names are first added and drops repeats, so the two of FIRST
  // lead and the rest follow as they were packed.
  const names = new Set([...FIRST, ...zipEntries(written)])
  const fonts = fontTable([look.heading, look.body, MONO])
  // The font table is replaced with our own; each other entry is asked of word.media, with the
  // packed file to take it from.
  return writeZip(
    [...names].map((name) =>
      name === FONT_TABLE ? { name, data: Buffer.from(fonts) } : word.media.entry(written, name),
    ),
  )
}

/**
 * Each level goes 0.3 inches further in: level 0 starts at 0.3 and level 2 at 0.9, with the number
 * or bullet hanging 0.25 before the text.
 */
const levels = (format: ILevelsOptions['format'], text: (level: number) => string) =>
  Array.from(
    { length: LIST_LEVELS },
    (_, level): ILevelsOptions => ({
      level,
      format,
      text: text(level),
      alignment: AlignmentType.START,
      style: { paragraph: { indent: { left: twips(0.3 * (level + 1)), hanging: twips(0.25) } } },
    }),
  )

/**
 * In the text of a level, %1 stands for the number of the first level and %2 for that of the
 * second, so a nested item shows “1.” and not “1.1.”. The references are the names by which
 * paragraphs choose a list.
 */
const LISTS = [
  { reference: NUMBERS, levels: levels(LevelFormat.DECIMAL, (level) => `%${level + 1}.`) },
  { reference: BULLET_LIST, levels: levels(LevelFormat.BULLET, () => '•') },
]

function stylesOf(look: WordLook, language: string): IPropertiesOptions['styles'] {
  const { heading, body, primary, tones } = look
  const code = spellingLanguage(language)
  const asian = eastAsianFont(language)
  // Used twice below, as the document's default and as the Normal style, so that the two can't
  // drift apart. Line spacing is in 240ths of a line: 300 means 1.25 lines.
  const text = {
    run: {
      font: { ...wordFont(body), ...(asian && { eastAsia: asian }) },
      size: halfPoints(11),
      color: INK,
      language: {
        // What such a report has in Latin letters is English.
        value: asian || look.mirrored ? 'en-US' : code,
        eastAsia: code,
        bidirectional: code,
      },
    },
    paragraph: { spacing: { after: 140, line: 300, lineRule: LineRuleType.AUTO } },
  }
  // Only headings give a room before, and that is what makes them keep with the next paragraph;
  // the title gives none and doesn't. The line rule is set only together with a line height.
  const titled = (pt: number, spacing: { before?: number; after: number; line?: number }) => ({
    run: { font: wordFont(heading), size: halfPoints(pt), bold: true, color: primary },
    paragraph: {
      spacing: { ...spacing, ...(spacing.line && { lineRule: LineRuleType.AUTO }) },
      keepNext: spacing.before !== undefined,
    },
  })
  return {
    default: {
      document: text,
      title: titled(30, { after: 160, line: 252 }),
      heading1: titled(17, { before: 520, after: 180 }),
      heading2: titled(13.5, { before: 280, after: 100 }),
      heading3: titled(12, { before: 200, after: 80 }),
      hyperlink: { run: { color: tones.accentInk, underline: {} } },
    },
    paragraphStyles: [{ id: 'Normal', name: 'Normal', quickFormat: true, ...text }],
  }
}

function coverOf(model: ReportModel, logo: OfficeImage | null, word: WordWriter): Block[] {
  const { title, subtitle, look } = model
  // Either may be missing; the row with both is left out when neither is there.
  const [date, cover] = [coverDate(model), look.cover]
  // A heading brings its own room.
  const opensWithText = slideHead(model.sections[0] ?? []).head === null
  const small = { color: MUTED, pt: 10 }
  const kicker = { text: coverKicker(model), color: MUTED, pt: 9, bold: true, capitals: true }
  // The empty values are filtered out before the tab is placed, so a tab comes only between two
  // texts. With a date and a cover line the second goes to the end of the row; a single one of
  // them stands at the start.
  return [
    word.rule(word.look.accent, 48, { before: 0, after: logo ? 280 : 240 }),
    ...(logo
      ? [
          word.picture(
            logo,
            { width: 2.3, height: 0.46 },
            { name: 'Logo', description: 'Logo' },
            { after: 360 },
          ),
        ]
      : []),
    word.paragraph([{ ...kicker, spacing: 0.8 }], { after: 120 }),
    word.paragraph(withoutLoneWord([{ text: title }]), { style: 'Title' }),
    ...(subtitle
      ? [word.paragraph([{ text: subtitle, color: MUTED, pt: 15 }], { after: 120, line: 320 })]
      : []),
    ...(date || cover
      ? [
          word.rule(LINE, 4, { before: 280, after: 120 }),
          word.paragraph(
            [date, cover]
              .filter(Boolean)
              .flatMap((text, index) => [...(index > 0 ? [TAB] : []), { ...small, text }]),
            { endTab: true, after: opensWithText ? 400 : 120 },
          ),
        ]
      : []),
  ]
}

/**
 * The page number has no text of its own, as Word fills in the field; the tab puts it at the end
 * of the line.
 */
const footOf = (model: ReportModel, word: WordWriter): Paragraph =>
  word.paragraph(
    [
      { text: pageFoot(model), color: MUTED, pt: 8 },
      TAB,
      { text: '', field: 'page', color: MUTED, pt: 8 },
    ],
    { endTab: true },
  )

/** What links to the section lead to. */
const bookmark = (n: number): Paragraph =>
  new Paragraph({
    children: [new Bookmark({ id: sectionHref(n).slice(1), children: [] })],
    keepNext: true,
    spacing: { before: 0, after: 0, line: 20, lineRule: LineRuleType.EXACT },
  })

function sectionBlocks(parts: readonly ReportPart[], media: Media, word: WordWriter): Block[] {
  // Put in order first, as the top heading level is then found from the whole section and handed
  // to each of its texts. Parts that were left out of a slide are already among them.
  const ordered = documentOrder(parts)
  const top = sectionTop(ordered)
  return ordered.flatMap((part) => partBlocks(part, { ...media, top }, word))
}

function partBlocks(
  part: ReportPart,
  { clips, visuals, top }: Media & { top: number | null },
  word: WordWriter,
): Block[] {
  // Every case returns, so there is no default; a new kind of part needs a case here and one in
  // partWords.
  switch (part.kind) {
    case 'text':
      return textBlocks(part.markdown, top, word)
    case 'action':
      return actionBlocks(part, word)
    case 'image':
      return imageBlocks(part, visuals, word)
    case 'output':
      return outputBlocks(part, visuals, word)
    case 'finding':
      return findingBlocks(part, word)
    case 'quote':
      return quoteBlocks(part, clips, word)
    case 'clip':
      return clipBlocks(part.quote, clips, word)
    case 'question':
      return questionBlocks(part, word)
    case 'questions':
      return questionsBlocks(part, word)
    case 'sample':
      return sampleBlocks(part, word)
  }
}
