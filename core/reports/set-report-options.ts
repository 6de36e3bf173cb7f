import { openYaml, setKey, topMap } from '../base/yaml'
import type { Workspace } from '../kernel/model/workspace'
import { serially } from '../kernel/serially'
import { brandFile } from '../records/brands/brand-files'
import { joinFront, splitSummary } from '../records/files/front-matter'
import { reportPath } from '../records/files/list-reports'
import { ReportError } from '../records/model/errors'
import type { ReportOptions } from './model/commands'
import { REPORT_FORMS } from './model/report-meta'

/** Sets a report's form and brand in its front matter, where all else stays as it is. */
export const setReportOptions = (
  workspace: Workspace,
  ref: string,
  { form, brand }: ReportOptions,
): Promise<void> =>
  serially(workspace, async () => {
    const path = reportPath(ref)
    const text = await workspace.readFile(path)
    const document = openYaml(splitSummary(text).front ?? '')
    const map = document && topMap(document)
    if (!map)
      throw new ReportError(`The front matter of ${path} doesn't parse as settings; fix it first.`)
    if (form !== undefined) {
      if (!REPORT_FORMS.includes(form))
        throw new ReportError(`A report is a deck or a document, not ${form}.`)
      setKey(document, map, 'form', form)
    }
    if (brand !== undefined) {
      if (!(await brandFile(workspace, brand)))
        throw new ReportError(`There is no brand preset ${brand}.`)
      setKey(document, map, 'brand', brand)
    }
    const next = joinFront(text, document)
    // Chosen again, as by typing a brand's name: the History keeps no change of nothing.
    if (next !== text) await workspace.writeFile(path, next, { over: text })
  })
