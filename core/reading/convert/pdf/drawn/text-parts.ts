import type { PDFPageProxy } from 'pdfjs-dist'
import type { StructTreeContent, StructTreeNode } from 'pdfjs-dist/types/src/display/api'
import { isAsian } from '../unspaced-lines'
import type { PdfItem } from './pdf-extractor'

/** What stands within a paragraph: a link, or words in another type. */
const WITHIN = /^(?:Link|Span|Strong|Em|Code|Quote|Reference|NonStruct)$/

const isNode = (child: StructTreeNode | StructTreeContent): child is StructTreeNode =>
  'children' in child

/** Browsers also have this role for what holds paragraphs. */
const isWithin = ({ role, children }: StructTreeNode): boolean =>
  WITHIN.test(role) && (role !== 'NonStruct' || !children.some(isNode))

/** Whether a line begins with a part that ends in it: a bold word may do so, and no paragraph that others follow. */
function beginsLine({ part, y }: PdfItem, at: number, items: readonly PdfItem[]): boolean {
  const above = items[at - 1]
  if (part === undefined || !above || above.part === part || above.y === y) return false
  let next = at + 1
  while (items[next]?.part === part) next++
  return items[next]?.y === y
}

/**
 * The items with the paragraph that each belongs to as their part, where the file tells: a bold word would begin
 * another one. Only languages without blanks need to know, and asking takes as long as reading the page.
 */
export async function withParagraphs(items: PdfItem[], page: PDFPageProxy): Promise<PdfItem[]> {
  if (!items.some(beginsLine) || !items.some(({ text }) => isAsian(text))) return items
  const tree = await page.getStructTree()
  if (!tree) return items
  const paragraphs = new Map<string, string>()
  const visit = (node: StructTreeNode, paragraph: { name?: string }): void => {
    for (const child of node.children)
      if (isNode(child)) visit(child, isWithin(child) ? paragraph : {})
      else {
        paragraph.name ??= child.id
        paragraphs.set(child.id, paragraph.name)
      }
  }
  visit(tree, {})
  return items.map((item) => ({ ...item, part: paragraphs.get(item.part ?? '') ?? item.part }))
}
