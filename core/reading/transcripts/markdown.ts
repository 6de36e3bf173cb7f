import { cueLines } from './subtitles'

/** Markdown as plain lines, for the text reader. */
export const markdownText = (markdown: string): string =>
  cueLines(withoutFrontMatter(markdown)).map(plainLine).join('\n')

/** Its keys would read as speakers. The lines stay, so that messages name the right one. */
const withoutFrontMatter = (markdown: string): string =>
  markdown.replace(/^---[ \t]*(\r\n|\r|\n)[\s\S]*?\1---[ \t]*(?=\1|$)/, (front) =>
    front.replace(/[^\r\n]/g, ''),
  )

function plainLine(line: string): string {
  if (/^\s*#{1,6}\s/.test(line)) return ''
  return line
    .replace(/^\s*(?:>\s?|[-*+]\s+)/, '')
    .replace(/\*\*|__/g, '')
    .replace(/(^|\s)([*_])(\S[^*_]*)\2(?=\s|:|$)/g, '$1$3')
}
