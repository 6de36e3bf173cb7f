import { basename, extname, resolve } from 'node:path'
import { FAILED, options, positional, UsageError } from '../base/command-line'
import { plural, withoutBreaks } from '../base/text'
import { fields } from '../kernel/cli-output'
import { placeToSave } from '../kernel/inside'
import type { CliCommand, CliIo } from '../kernel/model/module'
import type { Workspace } from '../kernel/model/workspace'
import { isInside, isThere, placeOf, plainPath } from '../kernel/workspace-path'
import { writeFileAtomic } from '../system/atomic-file'
import { savingTo } from '../system/saving-to'
import { clipsFolder } from './clips/export-clips'
import { checkReport, exportReport } from './export-report'
import { DEFAULT_BRAND } from './model/default-brand'
import type { OfficeFormat, ReportSummary } from './model/report-summary'

const PROGRAMS: Record<OfficeFormat, string> = { pptx: 'PowerPoint', docx: 'Word' }

const SAVES =
  "It saves a report with --out <file.pptx|file.docx>; the PDF is exported from the app's Report view."

export const runReport: CliCommand['run'] = async (workspace, args, io) => {
  const { values, rest } = options(args, ['out'])
  const unknown = rest.find((arg) => arg.startsWith('-') && arg !== '--html')
  if (unknown) throw new UsageError(`quillmoor report doesn't know ${unknown}. ${SAVES}`)
  if (values.out === '') throw new UsageError(`--out needs a file. ${SAVES}`)
  const [typed, ...others] = positional(rest)
  if (!typed || others.length > 0)
    throw new UsageError(
      'Name one report: quillmoor report studies/<study>/reports/<name> [--html | --out <file.pptx|file.docx>].',
    )
  const report = plainPath(workspace, typed)
  if (values.out) return save(workspace, report, values.out, io)
  const summary = await checkReport(workspace, report)
  if (rest.includes('--html')) {
    io.out(summary.html.replace(/\n$/, ''))
    return 0
  }
  for (const line of summaryLines(summary)) io.out(line)
  return summary.problems.length > 0 ? FAILED : 0
}

async function save(workspace: Workspace, report: string, out: string, io: CliIo): Promise<number> {
  const file = await placeToSave(workspace.root, resolve(io.cwd, out))
  const format = extname(file).slice(1).toLowerCase()
  if (format !== 'pptx' && format !== 'docx')
    throw new UsageError(
      `Save a report as .pptx or .docx, not “${basename(file)}”. The PDF is exported from the app's Report view.`,
    )
  const clips = await placeToSave(workspace.root, clipsFolder(file))
  const isReplaced = isInside(workspace.root, file) && (await isThere(file))
  const replaced = isReplaced ? placeOf(workspace.root, file).path : null
  const { view, problems } = await savingTo(file, async () => {
    const made = await exportReport(workspace, report, format, { clips: { dir: clips } })
    const write = () => writeFileAtomic(file, made.data)
    // The researcher may have gone on in the last one.
    if (replaced) await workspace.history.change(replaced, write, { force: true })
    else await write()
    return made
  })
  io.out(`Saved ${view.title} as ${PROGRAMS[format]}: ${file}`)
  if (replaced) io.out('  Undo brings back the file that was there.')
  if (view.clips > 0) io.out(`  ${plural(view.clips, 'clip')} in ${clips}`)
  for (const line of [...view.warnings, ...problems]) io.out(`  ${withoutBreaks(line)}`)
  return problems.length > 0 ? FAILED : 0
}

export function summaryLines(summary: ReportSummary): string[] {
  const { title, form, sections, brand, questionsLeftOut, warnings, problems } = summary
  const counted: [number: number, noun: string, more?: string][] = [
    [summary.chapters, 'research question', ' as chapters'],
    [summary.clips, 'clip'],
    [summary.outputs, 'Quant Result'],
    [summary.images, 'image'],
  ]
  const parts = [
    form,
    `${plural(sections, form === 'deck' ? 'slide' : 'section')} after the cover`,
    ...counted.flatMap(([n, noun, more = '']) => (n > 0 ? [plural(n, noun) + more] : [])),
    ...(brand.id === DEFAULT_BRAND ? [] : [`brand ${brand.name}`]),
  ]
  return [
    fields(title, parts.join(', ')),
    ...questionsLeftOut.map((question) => `  Leaves out ${withoutBreaks(question)}`),
    ...[...warnings, ...problems].map((line) => `  ${withoutBreaks(line)}`),
  ]
}
