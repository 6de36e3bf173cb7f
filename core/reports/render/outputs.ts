import { isWholeImage } from '../../base/whole-image'
import type { Workspace } from '../../kernel/model/workspace'
import { findQuantResult } from '../../quant/analyses/list-analyses'
import { readOutput } from '../../quant/analyses/read-output'
import type { OutputContent } from '../../quant/model/output-content'
import { R_NAMES_HELP, rColumnNames } from '../../quant/model/r-column-names'
import type { BrandPreset } from '../model/brand-preset'
import type { ReportForm } from '../model/report-meta'
import type { OutputPart } from '../model/report-model'

const REPORT_TABLE_ROWS = 30
/** A deck goes on with them in its appendix. */
const DECK_TABLE_ROWS = 200

/** The part to show, or why there is none. */
export type ResolvedOutput = OutputPart | { problem: string }

/** Charts of earlier versions press letters that the brand's fonts lack into half their width. */
const SQUEEZED =
  /<text\b[^>]* textLength=[^>]*>[^<]*[^<\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}][^<]*<\/text>/u

/** A chart by the picture that shows it best; null when none is left whole. */
function shownContent({ svg, png, ...content }: OutputContent): OutputContent | null {
  if (!svg && !png) return content
  const picture = png && isWholeImage(png) ? png : undefined
  const drawing =
    svg && isWholeImage(Buffer.from(svg)) && !(picture && SQUEEZED.test(svg)) ? svg : undefined
  if (!drawing && !picture) return null
  return { ...content, ...(drawing && { svg: drawing }), ...(picture && { png: picture }) }
}

/** The Quant Results among the ids; tells what is wrong with those that show. */
export async function resolveOutputs(
  workspace: Workspace,
  ids: readonly string[],
  { form, look, warnings }: { form: ReportForm; look: BrandPreset; warnings: string[] },
): Promise<Map<string, ResolvedOutput>> {
  const outputs = new Map<string, ResolvedOutput>()
  const rows = form === 'deck' ? DECK_TABLE_ROWS : REPORT_TABLE_ROWS
  const found = await Promise.all(
    ids
      .filter((id) => id.startsWith('qr-'))
      .map(async (id) => {
        const known = await findQuantResult(workspace, id)
        if (!known) return null
        const { result, analysis } = known
        const content = await readOutput(workspace, analysis.folder, result, rows)
        return { result, analysis, content: content && shownContent(content) }
      }),
  )
  for (const each of found) {
    if (!each) continue
    const { result, analysis, content } = each
    const { id, kind, title, caption, n, base, note, formats = {}, numbers, width, height } = result
    const named = `“${title}” (${id})`
    if (!content) {
      const problem = `${named} has no files in ${analysis.folder}/outputs, so it is left out: run the Analysis again.`
      outputs.set(id, { problem })
      continue
    }
    if (analysis.stale.length > 0)
      warnings.push(
        `${named} is out of date: ${analysis.stale.join('; ')}. Run ${analysis.folder} again (Run all in its Analysis view) to bring it up to date.`,
      )
    else if (kind === 'chart' && analysis.brand && analysis.brand.id !== look.id)
      warnings.push(
        `${named} is drawn in the ${analysis.brand.id} brand, and this report uses ${look.name}: an Analysis draws its charts in the brand of its Study’s latest report.`,
      )
    const { table, ...drawn } = content
    outputs.set(id, {
      kind: 'output',
      id,
      output: kind,
      title,
      caption,
      n,
      base,
      note,
      ...drawn,
      ...(numbers && { numbers }),
      ...(width && height && { size: { width, height } }),
      ...(table && { table: { ...table, formats } }),
    })
    if (!table) continue
    if (table.more > 0)
      warnings.push(
        `${named} has ${table.rows.length + table.more} rows; the report shows the first ${table.rows.length}. Save a shorter table for the report.`,
      )
    const forR = rColumnNames(table.columns)
    if (forR.length > 0) warnings.push(`${named} ${R_NAMES_HELP(forR)}`)
  }
  return outputs
}
