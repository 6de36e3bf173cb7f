/*
 * Loads one Analysis page and puts a script editor, an R console and the results side by side.
 * Code runs in two ways: Run all saves the script, runs it through the app and reloads the page,
 * while lines from the editor or console go to the R session and show up as scratch. Both the
 * console and the request to the agent read that session's lines. The editor's handle is kept in a
 * ref, since running, stepping and asking each need the editor as it is at that moment.
 */
import { useEffect, useRef, useState } from 'react'
import { isKind } from '../../../core/base/errors'
import { plural } from '../../../core/base/text'
import type { AnalysisPage } from '../../../core/quant/model/analysis-commands'
import type { ConsoleRequest } from '../../../core/quant/model/r-console'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { withKeys } from '../../desktop/keys'
import { TextEditor } from '../../editor/TextEditor'
import { ActionBar } from '../../kit/ActionBar'
import { analysisReference } from '../../kit/agent-reference'
import { Button } from '../../kit/Button'
import { LoadedPage } from '../../kit/LoadedPage'
import { Empty } from '../../kit/states'
import { useJobs } from '../../kit/use-jobs'
import { useStable } from '../../kit/use-stable'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { EditorHandle, ViewProps } from '../../kit/view'
import { walkTabs } from '../../kit/walk-tabs'
import { MissingPackages, RSetupPanel } from '../r-setup/RSetupPanel'
import { useRSetup } from '../r-setup/use-r-setup'
import './analysis.css'
import { failedTitle, lastRun, shortLine } from './analysis-texts'
import { Console } from './Console'
import { consoleText, lastError } from './console-text'
import { Outputs } from './Outputs'
import { ScratchPanes } from './ScratchPanes'
import { useAskedOutput } from './use-asked-output'
import { useCodeShown } from './use-code-shown'
import { useRSession } from './use-r-session'
import { useSteps } from './use-steps'

/**
 * Used only if the agent lists this skill; otherwise the same request is sent as a plain question.
 */
const SKILL = 'analyse-dataset'

/** The workbench of one Analysis: its script, an R to try things in, and what it saved. */
export function AnalysisView(props: ViewProps) {
  const { target, visible } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'analysisPage', target),
    [target],
    // Its folder may get another name while somebody writes here.
    { visible, keep: true },
  )
  return (
    <LoadedPage data={data} error={error} title="Can't show this Analysis" visible={visible}>
      {(data, visible) => <Workbench {...props} visible={visible} page={data} reload={reload} />}
    </LoadedPage>
  )
}

/**
 * The page arrives loaded, so the workbench never has to deal with absent data; reload fetches it
 * again after something was saved.
 */
interface WorkbenchProps extends ViewProps {
  page: AnalysisPage
  reload(): Promise<void>
}

function Workbench({ page, reload, ...props }: WorkbenchProps) {
  const { target, at, visible, onError, onEditor, agent } = props
  const { analysis, study, outputs } = page
  const { folder, name, id } = analysis
  // The one path used for the editor, the action bar, the agent's reference and the making of a
  // new script.
  const script = `${folder}/analysis.R`
  // Null means there is no script file, which is not the same as an empty script.
  const isGone = page.script === null
  // An editor that was open when its file went can put it back.
  const [hasEditor, setHasEditor] = useState(!isGone)
  // Sets state during render, which React allows for a component's own state when a condition
  // guards it; without `!hasEditor` it would render without end. It only ever goes from false to
  // true: a script that turns up brings the editor, and one that goes leaves the editor standing.
  if (!isGone && !hasEditor) setHasEditor(true)
  const box = useRef<HTMLElement>(null)
  const editor = useRef<EditorHandle>(null)
  // Bridges the time between the press and the moment the run shows up among the jobs, including
  // the saving of the script, so that the button cannot be pressed twice.
  const [starting, setStarting] = useState(false)
  const [side, setSide] = useState<'outputs' | 'scratch'>('outputs')
  const jobs = useJobs()
  const { setup, check } = useRSetup()
  const session = useRSession(target, visible, onError)
  const code = useCodeShown(target, box, outputs.length > 0)

  // A run counts whoever started it, as long as its job has this folder as subject. A queued job
  // already counts; a finished one does not, even if it is still in the list.
  const isRunning =
    starting ||
    jobs.some(
      ({ kind, subject, state }) =>
        kind === 'research.analysis' &&
        subject === folder &&
        (state === 'queued' || state === 'running'),
    )
  // As long as `setup` is not in, this is null, so nothing is blocked before the check has
  // answered. Otherwise the text does double duty: it disables running and says why.
  const noR = setup && !setup.rscript ? 'R isn’t installed' : null

  // The first pane is taken as the newest, and its key tells one result from the next.
  const newest = session.panes[0]?.key
  useEffect(() => {
    // A new pane brings Scratch to the front once; after that somebody can go back to Outputs and
    // stay there until the key changes. When the panes are cleared the key is undefined and the
    // side is left alone.
    if (newest !== undefined) setSide('scratch')
  }, [newest])
  useAskedOutput(at, page, code.narrow, box, () => setSide('outputs'))

  const runAll = async () => {
    setStarting(true)
    try {
      // The run gets only `target`, not the text in the editor, so the script has to be saved
      // first or an older one would run. If saving fails, the run is not started. Without an
      // editor there is nothing to save and the run goes ahead.
      await editor.current?.save()
      await quillmoor.run('research', 'runAnalysis', target)
    } catch (problem) {
      // Somebody who cancels knows it already, so only other problems are reported.
      if (!isKind(problem, 'cancelled')) onError(problem)
    }
    // Reached after a failure too, since the catch does not throw again: the button is freed,
    // Outputs come to the front and the page is fetched anew, so a failed run is shown as well.
    setStarting(false)
    setSide('outputs')
    await reload()
  }
  const step = useSteps(session.run, editor)
  // A request with `doc` goes through the stepping hook, which also has the editor; one with plain
  // code goes straight to the session, and blank code is dropped. The console does not pass
  // through here: it calls the session's run itself.
  const runHere = useStable(async (request: ConsoleRequest) => {
    if (noR) return
    if ('doc' in request) await step(request)
    else if (request.code.trim()) await session.run(request)
  })
  // Serves as the editor's ref, so it gets the handle on mounting and null on unmounting, and
  // passes both on to onEditor. React detaches and attaches a ref again whenever its function
  // changes, hence the steady function.
  const register = useStable((handle: EditorHandle | null) => {
    editor.current = handle
    onEditor(handle)
  })
  // Gathers what the agent should look at into a reference and puts the instruction behind it. A
  // problem on the way, for instance in saving the console, is reported and nothing is asked.
  const askAgent = async (instruction: string) => {
    try {
      const text = consoleText(session.lines)
      // The console's text is stored first and only the answer to that goes into the reference. An
      // empty console gives "", which skips the call and becomes undefined below.
      const saved = text && (await quillmoor.run('research', 'saveConsole', target, text))
      const reference = analysisReference({
        study: studyRef(study),
        analysis: folder,
        file: script,
        selection: editor.current?.selection() ?? undefined,
        console: saved || undefined,
        outputs: outputs.map(({ result }) => result.id),
      })
      // Both ways send the same text, except that a plain question ends in a space.
      if (agent.skills.includes(SKILL)) agent.runSkill(SKILL, `${reference}${instruction}`)
      else agent.ask(`${reference}${instruction} `)
    } catch (problem) {
      onError(problem)
    }
  }

  // Hidden and not unmounted, so the state held here, such as the side in front, outlasts a look
  // at another view.
  return (
    <section ref={box} className="qm-view qm-analysis" hidden={!visible}>
      <ActionBar file={script} quick={quickAsks(page, session.lines, askAgent)} {...props}>
        <Button
          kind="primary"
          small
          icon="play"
          disabled={isRunning || noR !== null}
          title={noR ?? 'Run the whole script in a fresh R session and save its outputs'}
          onClick={runAll}
        >
          {isRunning ? 'Running…' : 'Run all'}
        </Button>
        <Button
          small
          disabled={session.state.state === 'off' && !session.running}
          title="Stop this Analysis’s R session: what it holds is gone, and the next run starts a new one"
          onClick={session.restart}
        >
          Restart R
        </Button>
        <Button
          small
          icon={code.shown ? 'eye-off' : 'eye'}
          title={
            code.shown
              ? 'Hide the script and console, and give the outputs the room'
              : 'Show the script and console'
          }
          onClick={code.toggle}
        >
          {code.shown ? 'Hide script' : 'Show script'}
        </Button>
      </ActionBar>
      <header className="qm-view-header">
        <p className="qm-quiet-text">{`${study.name} · Quantitative Analyses`}</p>
        <h1>{name}</h1>
        <p className="qm-quiet-text">
          {[lastRun(analysis), outputs.length > 0 && plural(outputs.length, 'output')]
            .filter(Boolean)
            .join(' · ')}
          {id && (
            <>
              {' · '}
              <code>{id}</code>
            </>
          )}
        </p>
        <RSetupPanel quiet setup={setup} onCheck={check} />
      </header>
      <div className={code.narrow ? 'qm-bench qm-bench-narrow' : 'qm-bench'}>
        <div className="qm-bench-code" hidden={!code.shown}>
          {hasEditor ? (
            <TextEditor
              ref={register}
              path={script}
              visible={visible}
              hint={withKeys('⌘↵ runs the line or selection')}
              onRun={runHere}
              onError={onError}
            />
          ) : (
            <div className="qm-editor-problem">
              <Empty title="No script">
                <p>
                  To run this Analysis again, it needs a new one. What the last one saved stays.
                </p>
                <Button onClick={() => quillmoor.workspace.createFile(script).catch(onError)}>
                  Start a new script
                </Button>
              </Empty>
            </div>
          )}
          <Console session={session} disabled={noR}>
            {session.missing.length > 0 && <MissingPackages packages={session.missing} />}
          </Console>
        </div>
        <div className="qm-bench-side">
          <div
            className="qm-bench-tabs"
            role="tablist"
            aria-label="Outputs and Scratch"
            onKeyDown={walkTabs}
          >
            <SideTab
              label="Outputs"
              count={outputs.length}
              front={side === 'outputs'}
              onShow={() => setSide('outputs')}
            />
            <SideTab
              label="Scratch"
              count={session.panes.length}
              front={side === 'scratch'}
              onShow={() => setSide('scratch')}
            />
          </div>
          <div className="qm-bench-shown">
            {side === 'scratch' ? (
              <ScratchPanes panes={session.panes} />
            ) : (
              <Outputs
                page={page}
                running={isRunning}
                focused={at?.note}
                onInstalled={reload}
                onWrite={() =>
                  agent.ready ? askAgent(`Write this Analysis: ${name}.`) : agent.connect()
                }
                onError={onError}
              />
            )}
          </div>
        </div>
      </div>
    </section>
  )
}

/**
 * Only the tab in front can be reached with Tab, as its tabIndex is 0 and the other's is -1; keys
 * pressed on either go to walkTabs on the surrounding list. The count is left out at 0: "Outputs",
 * but "Outputs (3)".
 */
const SideTab = ({
  label,
  count,
  front,
  onShow,
}: {
  label: string
  count: number
  front: boolean
  onShow(): void
}) => (
  <button type="button" role="tab" aria-selected={front} tabIndex={front ? 0 : -1} onClick={onShow}>
    {count > 0 ? `${label} (${count})` : label}
  </button>
)

/** What the agent is asked most about an Analysis. */
function quickAsks(
  { analysis: { run }, outputs }: AnalysisPage,
  lines: Parameters<typeof lastError>[0],
  ask: (instruction: string) => void,
) {
  // A description counts only for the content it was written for. An output described at hash `a`
  // that now has hash `b` is listed again, just like one without a description.
  const undescribed = outputs.filter(
    ({ result }) => !result.description || result.described !== result.hash,
  )
  const ids = undescribed.map(({ result }) => result.id).join(', ')
  // An error in the console goes before one from the last run. A failed run that carries no
  // message still gives a text, so null really means that there is nothing to fix.
  const error =
    lastError(lines) ?? (run?.outcome === 'failed' ? run.error || 'The last run failed' : null)
  // `missing` is present only when an ask makes no sense, and says why. Spreading `false` adds no
  // field, so with 4 outputs of which 1 is undescribed, Describe has no `missing` and asks for
  // that one id.
  return [
    {
      label: 'Describe',
      ...(outputs.length === 0
        ? { missing: 'No outputs yet — Run all first' }
        : undescribed.length === 0 && { missing: 'Every output has an up-to-date description' }),
      run: () =>
        ask(
          undescribed.length === 1
            ? `Describe this output from its numbers: ${ids}.`
            : `Describe these outputs from their numbers: ${ids}.`,
        ),
    },
    {
      label: 'Fix this error',
      ...(error === null && {
        missing:
          run && run.outcome !== 'ok'
            ? failedTitle(run)
            : 'No error to fix: the last run went through',
      }),
      run: () => ask(`Fix this error: ${shortLine(error ?? '')}`),
    },
  ]
}
