/*
 * Prints the Codebook with its usage counts, as JSON or as indented text. The text goes from
 * shared codes and general tags to each Study's own codes and the reserved ones, with treeLines
 * turning each flat list of codes into a tree.
 */
import { plural, withoutBreaks } from '../../base/text'
import { asksForJson, fields, printJson } from '../../kernel/cli-output'
import type { CliCommand } from '../../kernel/model/module'
import { readPass } from '../../kernel/parsed-files'
import { CODEBOOK_FILE, STUDY_CODEBOOK } from '../../records/model/paths'
import type { CountedCode } from '../../records/model/records'
import { readCodebook } from '../codebook/code-commands'

export const runCodes: CliCommand['run'] = async (workspace, args, io) => {
  const codebook = await readPass(workspace, () => readCodebook(workspace))
  if (asksForJson(args)) {
    printJson(io, codebook)
    return 0
  }
  const { out } = io
  const printTree = (codes: readonly CountedCode[]) => {
    for (const line of treeLines(codes)) out(line)
  }
  // An empty list still gets its heading, marked (none), so it doesn't look forgotten.
  const heading = (title: string, items: readonly unknown[]) =>
    out(`${title} (${CODEBOOK_FILE})${items.length > 0 ? '' : ' (none)'}`)

  heading('Shared codes', codebook.global)
  printTree(codebook.global)
  heading('General tags', codebook.dimensions)
  for (const { id, name, select, appliesTo, values } of codebook.dimensions) {
    out(`  ${fields(id, name, `select ${select}`, `for ${appliesTo.join(', ') || 'nothing'}`)}`)
    for (const value of values) out(`    ${codeFields(value)}`)
  }
  for (const { study, codes } of codebook.extensions) {
    // Each Study's codes are a tree of their own, as treeLines only looks for parents within the
    // list it is given.
    out(withoutBreaks(`${study.name} (${study.path}/${STUDY_CODEBOOK})`))
    printTree(codes)
  }
  out('Reserved task codes')
  printTree(codebook.reserved)
  return 0
}

const codeFields = ({ id, name, colour, usage }: CountedCode): string =>
  fields(id, name, colour, plural(usage, 'use'))

/** Depth first; a code whose parent is in another Codebook stands at the top. */
function treeLines(codes: readonly CountedCode[]): string[] {
  const ids = new Set(codes.map(({ id }) => id))
  // Given a, b with parent a, and c whose parent isn't in the list, this prints a, then b two
  // spaces further in, then c at the top. Without the check on ids, c would vanish from the
  // output.
  const under = (parent: string | null, indent: string): string[] =>
    codes
      .filter((code) => (code.parent && ids.has(code.parent) ? code.parent : null) === parent)
      .flatMap((code) => [`${indent}${codeFields(code)}`, ...under(code.id, `${indent}  `)])
  return under(null, '  ')
}
