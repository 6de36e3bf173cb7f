/*
 * Shows the saved outputs of one Analysis under the notices that qualify them: that they are out
 * of date, or that the last run didn't finish. Both notices depend on `running`, so they vanish
 * once a new run begins while the outputs stay in place. With no outputs an empty state takes
 * their place, and it offers to have the script written unless a failure is being shown.
 */
import { useState } from 'react'
import type { AnalysisPage } from '../../../core/quant/model/analysis-commands'
import { AgentGlyph } from '../../kit/AgentGlyph'
import { Button } from '../../kit/Button'
import { Empty } from '../../kit/states'
import { useHeldBy } from '../../kit/use-held'
import { Output } from '../outputs/Output'
import { MissingPackages } from '../r-setup/RSetupPanel'
import { failedTitle, staleLine } from './analysis-texts'

interface OutputsProps {
  page: AnalysisPage
  /**
   * Hides both notices while true, but not the outputs.
   */
  running: boolean
  /** Id of the output that somebody asked to see. */
  focused: string | undefined
  onInstalled(): void
  /** Has the agent write the script. */
  onWrite(): void
  onError(problem: unknown): void
}

/** What the last run saved, and what to know about it. */
export function Outputs({ page, running, focused, onInstalled, onWrite, onError }: OutputsProps) {
  const { analysis, outputs } = page
  // Different reasons can read the same once worded, so the heading passes them through a Set: two
  // changed files in one `prices` folder under studies/ give a single line.
  const { run, stale, folder } = analysis
  const [described, setDescribed] = useState<string | null>(null)
  // The list drawn below is what this hook returns, while the checks for having no outputs read
  // `outputs` itself.
  const shown = useHeldBy(({ result }) => result.id, outputs, described)
  // Null when nothing was run yet, when the last run was ok, and during a run.
  const failed = run && run.outcome !== 'ok' && !running ? run : null
  return (
    <>
      {stale.length > 0 && !running && (
        <section className="qm-run-notice">
          <h2>{[...new Set(stale.map(staleLine))].join(' · ')}</h2>
          <p>
            The outputs below are from the last run.
            {page.script !== null && ' Run all to bring them up to date.'}
          </p>
        </section>
      )}
      {failed && (
        <section className="qm-run-notice qm-run-failed">
          <h2>{failedTitle(failed)}</h2>
          {failed.outcome === 'failed' && failed.error && <pre>{failed.error}</pre>}
          {outputs.length > 0 && <p>The outputs below are from the run before.</p>}
          {failed.outcome === 'missing-packages' && failed.missing && (
            <MissingPackages packages={failed.missing} onInstalled={onInstalled} />
          )}
        </section>
      )}
      {outputs.length === 0 && (
        <Empty title="No outputs yet">
          <p>
            Save tables with qm_table() and charts with qm_chart() in the script, then Run all. Or
            let the agent write the script from the Study’s plan.
          </p>
          {!failed && (
            <Button onClick={onWrite}>
              <AgentGlyph /> Write this Analysis
            </Button>
          )}
        </Empty>
      )}
      {shown.map((output) => (
        <Output
          key={output.result.id}
          folder={folder}
          output={output}
          focused={output.result.id === focused}
          onDescribe={setDescribed}
          onError={onError}
        />
      ))}
    </>
  )
}
