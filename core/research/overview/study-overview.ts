import { basename } from '../../base/text'
import { hasProse } from '../../documents/plan/plan-files'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { frontFile } from '../../records/files/parsed-text'
import { recordFilesBelow } from '../../records/files/record-files'
import type { OverviewContent, Track, TrackStage } from '../../records/model/overview-records'
import { SYNTHESIS_FILE } from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { duplicateSessions } from '../../sessions/list-sessions'
import { citedFindings } from '../insights/insight-file'
import { studyFindings } from '../synthesis/finding-file'

/** Stages in the order of the work, each with whether it is done. */
const stages = (...given: [id: string, label: string, done: boolean][]): TrackStage[] => {
  // What was skipped before a later stage isn't where the work stands.
  const last = given.findLastIndex(([, , done]) => done)
  return given.map(([id, label, done], index) => ({
    id,
    label,
    status: done ? 'done' : index === last + 1 ? 'current' : 'todo',
  }))
}

/** A Study's stages, as its files tell them. */
export const studyOverview = (workspace: Workspace, ref: string): Promise<OverviewContent> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const { path } = study
    // Without what git needs to keep an empty folder.
    const all = (await recordFilesBelow(workspace, path)).filter(
      (file) => !basename(file).startsWith('.'),
    )
    // Paths relative to the Study; the extra 1 drops the slash after its folder.
    const files = all.map((file) => file.slice(path.length + 1))
    const below = (folder: string) => files.filter((file) => file.startsWith(`${folder}/`))
    const names = (folder: string) => below(folder).map((file) => file.split('/')[1]!)
    // Tests the file name alone, at whatever depth, so the `^` in the forms means the start of the
    // name and not of the path.
    const someNamed = (folder: string, form: RegExp) =>
      below(folder).some((file) => form.test(file.slice(file.lastIndexOf('/') + 1)))

    const duplicates = await duplicateSessions(workspace)
    // `sessions/talk/notes.yaml` has three parts and counts; a file lying loose in `sessions` has
    // two and doesn't.
    const folders = below('sessions').filter((file) => file.split('/').length > 2)
    // A Session folder usually holds several files, so the set counts it once. Duplicates are
    // looked up by full folder path, which is why the prefix is put back.
    const sessions = new Set(
      folders
        .map((file) => file.split('/')[1]!)
        .filter((name) => !duplicates.has(`${path}/sessions/${name}`)),
    ).size
    const datasets = new Set(names('surveys')).size
    // Exactly one folder deep: `analyses/churn/analysis.R` counts, a script in a subfolder of
    // `churn` doesn't.
    const analyses = files.filter((file) => /^analyses\/[^/]+\/analysis\.r$/i.test(file)).length

    const findings = await studyFindings(workspace, path)
    // The synthesis file is only read when there are Findings; a takeaway without them isn't a
    // synthesis.
    const synthesised = findings.length > 0 && (await hasTakeaway(workspace, path))
    const report = someNamed('reports', /^report\.md$/i)
    const tracks: Track[] = []
    if (sessions > 0)
      tracks.push({
        id: 'qual',
        label: 'Qual',
        side: 'qual',
        stages: stages(
          ['conduct', 'Conduct', true],
          ['transcribe', 'Transcribe', someNamed('sessions', /^transcript/i)],
          ['notes', 'Notes', someNamed('sessions', /^notes/i)],
          ['summarise', 'Summarise', someNamed('sessions', /^summary\.md$/i)],
          ['synthesise', 'Synthesise', synthesised],
        ),
      })
    if (datasets > 0)
      tracks.push({
        id: 'quant',
        label: 'Quant',
        side: 'quant',
        stages: stages(['field', 'Field', true], ['analyse', 'Analyse', analyses > 0]),
      })
    // `every` holds for an empty list, so the insights stage also asks for at least one Finding.
    const cited = await citedFindings(workspace)
    tracks.push({
      id: 'study',
      label: 'Study',
      stages: stages(
        [
          'plan',
          'Plan',
          await planWritten(
            workspace,
            all.filter((file) => file.startsWith(`${path}/plan/`)),
          ),
        ],
        ['report', 'Report', report],
        ['insights', 'Insights', findings.length > 0 && findings.every(({ id }) => cited.has(id))],
      ),
    })
    return {
      ...study,
      tracks,
      synthesised,
      report,
      counts: { sessions, datasets, analyses },
    }
  })

/**
 * A synthesis file that is absent, or whose body is only white space, has no takeaway.
 */
const hasTakeaway = async (workspace: ReadOnlyWorkspace, study: string): Promise<boolean> =>
  Boolean((await parsedFile(workspace, `${study}/${SYNTHESIS_FILE}`, frontFile))?.body.trim())

const proseParser: Parser<boolean> = { name: 'has-prose', parse: hasProse }

async function planWritten(
  workspace: ReadOnlyWorkspace,
  files: readonly string[],
): Promise<boolean> {
  // A Word file or a picture is a plan somebody made; reading it through tells no more.
  if (files.some((file) => !/\.(?:md|markdown|txt)$/i.test(file))) return true
  // One after the other, so reading stops at the first file with prose.
  for (const file of files) if (await parsedFile(workspace, file, proseParser)) return true
  return false
}
