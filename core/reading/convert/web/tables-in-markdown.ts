import { htmlMarkdown } from './html'

const START = /^<table(?=[\s>])/gm
const END = '</table>'

/** A Markdown text with pipe tables in place of those that stand in it as HTML, as programs write wide ones. */
export function withPipeTables(markdown: string): string {
  let text = ''
  let done = 0
  for (const { index } of markdown.matchAll(START)) {
    if (index < done) continue
    const end = markdown.indexOf(END, index)
    if (end < 0) break
    text += `${markdown.slice(done, index)}\n${htmlMarkdown(markdown.slice(index, end + END.length))}\n`
    done = end + END.length
  }
  return text + markdown.slice(done)
}
