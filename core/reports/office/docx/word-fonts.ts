import { escapeHtml } from '../../../base/character-references'
import { fontMarks, lacksLetters } from '../office-fonts'

const EAST_ASIAN: Readonly<Record<string, string>> = {
  ja: 'Yu Gothic',
  ko: 'Malgun Gothic',
  zh: 'Microsoft YaHei',
}

/** For letters that no brand's font has, in a report in that language. */
export const eastAsianFont = (language: string): string | undefined =>
  EAST_ASIAN[language.slice(0, 2)]

/** The letters that a font is for. */
export function wordFont(name: string) {
  const { asian, arabic } = lacksLetters(name)
  return {
    ascii: name,
    hAnsi: name,
    ...(!asian && { eastAsia: name }),
    ...(!arabic && { cs: name }),
  }
}

/** Word's list of fonts, with what to show where one is missing. */
export function fontTable(names: readonly string[]): string {
  const fonts = [...new Set(names)].map((name) => {
    const { standIn, panose, family, pitch } = fontMarks(name)
    const other = standIn === name ? '' : `<w:altName w:val="${standIn}"/>`
    return `<w:font w:name="${escapeHtml(name)}">${other}<w:panose1 w:val="${panose}"/><w:charset w:val="00"/><w:family w:val="${family}"/><w:pitch w:val="${pitch}"/></w:font>`
  })
  return `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><w:fonts xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">${fonts.join('')}</w:fonts>`
}
