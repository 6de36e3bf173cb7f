/*
 * Loads a Study's synthesis and lays it out either as a document, with takeaway, question coverage
 * and Findings, or as a matrix. SynthesisView reads the record, and SynthesisPage holds what the
 * parts share: the mode, the split, the open drawer and the Finding being edited. The parts write
 * through the bridge and then call reload, so changes come back down as a new synthesis. Notes,
 * analyses and Insight citations are read apart from it, and the page works without them. Adding a
 * Finding is the delicate path: its headline can be typed before the Finding exists.
 */
import { type MouseEvent, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { plural } from '../../core/base/text'
import { NEW_FINDING } from '../../core/records/model/finding-body'
import { studyRef } from '../../core/records/model/records'
import type { SynthesisRecord } from '../../core/records/model/synthesis-records'
import { uncitedNotes } from '../../core/records/model/uncited-notes'
import { quillmoor } from '../bridge/quillmoor'
import { ActionBar } from '../kit/ActionBar'
import { Button, Segments } from '../kit/Button'
import { wordTaker } from '../kit/draft/left-words'
import { isUnsaved, unsavedEdits, useBroughtBack } from '../kit/draft/unsaved'
import { ExportMenu } from '../kit/ExportMenu'
import { Select } from '../kit/fields'
import { LoadedPage } from '../kit/LoadedPage'
import { EmptyStep } from '../kit/NextStep'
import { useLatest } from '../kit/use-latest'
import { useWorkspaceData } from '../kit/use-workspace-data'
import { ViewPage } from '../kit/ViewPage'
import type { ViewProps } from '../kit/view'
import { citableItems } from './citable'
import { NewFinding } from './FindingEditor'
import { Findings } from './Findings'
import type { FindingDraft } from './finding-draft'
import { KeyTakeaway } from './KeyTakeaway'
import { Matrix } from './Matrix'
import { QuestionCoverage } from './QuestionCoverage'
import { splitAttributes } from './sessions-by-detail'
import './synthesis.css'
import { synthesisExports } from './synthesis-exports'
import { UncitedDrawer } from './UncitedDrawer'
import { useFocusedFinding } from './use-focused-finding'

/** What a Study's Notes add up to: the Key takeaway, and the Findings with their evidence. */
export function SynthesisView(props: ViewProps) {
  const { target, visible } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'readSynthesis', target),
    [target],
    // The Study may get another folder while somebody writes here.
    { visible, keep: true },
  )
  return (
    <LoadedPage data={data} error={error} title="Can't show this synthesis" visible={visible}>
      {(data, visible) => (
        <SynthesisPage {...props} visible={visible} synthesis={data} reload={reload} />
      )}
    </LoadedPage>
  )
}

type Mode = 'document' | 'matrix'

/** The second half of a double click would take the keyboard from the field that the first opened. */
const keepFocus = (event: MouseEvent) => event.preventDefault()

/** Looked up beside the synthesis; what can't be read is simply not offered. */
function useAround(target: string, visible: boolean) {
  const { data } = useWorkspaceData(
    async (quillmoor) => {
      // Each read gets its own catch, so one failure becomes null and the other two results are
      // still used; otherwise Promise.all would reject as a whole.
      const none = () => null
      const [notes, analyses, inInsights] = await Promise.all([
        quillmoor.run('research', 'readStudyNotes', target).catch(none),
        quillmoor.run('research', 'studyAnalyses', target).catch(none),
        quillmoor.run('research', 'citedFindings').catch(none),
      ])
      return { notes, analyses, inInsights }
    },
    [target],
    { visible, keep: true },
  )
  return data
}

interface SynthesisPageProps extends ViewProps {
  synthesis: SynthesisRecord
  /**
   * Must settle only after the new record is read: adding a Finding and saving the takeaway both
   * wait for it.
   */
  reload(): Promise<void>
}

function SynthesisPage({ synthesis, reload, ...props }: SynthesisPageProps) {
  const { target, visible, agent, onError, onOpenView } = props
  const { study, findings, keyTakeaway, sessions, attributes, questions } = synthesis
  const [mode, setMode] = useState<Mode>('document')
  const [split, setSplit] = useState('')
  const [drawer, setDrawer] = useState(false)
  // At most one Finding is edited at a time. On opening, the first one with unsaved words is taken
  // up again. When an editor reports that it is done, the id is cleared only if it is still that
  // Finding's, so an editor opened meanwhile stays open.
  const [editing, setEditing] = useState<string | null>(
    () => findings.find(({ id }) => isUnsaved(id))?.id ?? null,
  )
  useBroughtBack((back) => {
    // Ids of other drafts arrive here too, such as the Key takeaway's, and mustn't switch the
    // mode.
    if (!findings.some(({ id }) => id === back)) return
    setMode('document')
    setEditing(back)
  })
  const list = useRef<HTMLOListElement>(null)
  const drawerButton = useRef<HTMLButtonElement>(null)
  // The last argument changes with the mode and with the number of Findings, the two things here
  // that decide whether a Finding's entry is on the page.
  const [focus, showFinding] = useFocusedFinding(props, list, `${mode} ${findings.length}`)
  const around = useAround(target, visible)
  // Asks for the matrix only in matrix mode and answers null otherwise. Since mode is a
  // dependency, switching reads it again, and the page below draws nothing in its place until it
  // has come.
  const { data: matrix } = useWorkspaceData(
    async (quillmoor) =>
      mode === 'matrix' ? quillmoor.run('research', 'synthesisMatrix', target) : null,
    [target, mode],
    { visible, keep: true },
  )
  // Worked out only while the drawer is open. Null also stands for Notes that aren't read yet or
  // couldn't be, which is different from an empty list.
  const uncited = useMemo(
    () => (drawer && around?.notes ? uncitedNotes(synthesis, around.notes) : null),
    [drawer, synthesis, around],
  )
  const citable = useMemo(
    () => citableItems(around?.notes ?? null, around?.analyses ?? null),
    [around],
  )

  const details = splitAttributes(sessions, attributes)
  // The chosen detail may vanish when Sessions change. The choice stays in state but counts as no
  // split: with "role" chosen and only "team" left, this is empty, and "role" applies again if it
  // returns.
  const splitNow = details.includes(split) ? split : ''
  const isEmpty = findings.length === 0 && !keyTakeaway
  const ref = studyRef(study)
  /** The headline of a Finding that is being added: it is typed before there is a file. */
  const [begun, setBegun] = useState<string | null>(null)
  // The function below keeps the begun of the render it was made in, which is null. What is typed
  // while it waits can be read only through this ref.
  const headline = useLatest(begun)
  // For a mouse click, detail is the number of clicks in a row, so the second of a double click
  // has 2 and is ignored.
  const add = async ({ detail }: MouseEvent) => {
    // A double click is one press.
    if (detail > 1 || begun !== null) return
    // Made before the first await, and used only if the Finding can't be created or read back.
    const takeWords = wordTaker()
    // The next letter belongs to it.
    flushSync(() => {
      // NewFinding is drawn only in document mode. Flushing puts its field on the page before this
      // handler goes on to the bridge. The empty string means begun with nothing typed, which is
      // why the checks compare with null.
      setMode('document')
      setBegun('')
    })
    try {
      const { id } = await quillmoor.run('research', 'createFinding', ref, {
        headline: NEW_FINDING,
      })
      // The Finding must be among the findings before it can be edited or shown, so this comes
      // before setEditing and showFinding.
      await reload()
      // Read after both awaits, so that letters typed during either of them are included.
      const to = headline.current
      // The file was created with NEW_FINDING as its headline, so the typed words are kept as an
      // unsaved edit from that to them. This has to happen before the editor opens, for it to
      // start with them. With nothing typed, no edit is kept.
      if (to) unsavedEdits<FindingDraft>(id).keep({ headline: { from: NEW_FINDING, to } })
      flushSync(() => {
        // One flush swaps the temporary field for the real editor, with no render between them
        // that has neither.
        setBegun(null)
        setEditing(id)
        showFinding(id)
      })
    } catch (problem) {
      setBegun(null)
      // The field goes away with begun, so the typed words are handed over here and not lost with
      // it.
      if (headline.current) takeWords(headline.current)
      onError(problem)
    }
  }
  const closeDrawer = () => {
    setDrawer(false)
    // The keyboard came to it through the whole page.
    drawerButton.current?.focus()
  }
  const openFinding = (id: string) => {
    // Findings are listed only in document mode, so a press on a matrix row has to leave the
    // matrix first.
    setMode('document')
    showFinding(id)
  }
  // Analysis results can be cited too but aren't Notes: of three citable items with one
  // 'quant-result', 2 are counted. The number only words the hint on an empty page.
  const notes = citable.filter(({ ref }) => ref.type !== 'quant-result').length

  return (
    <ViewPage
      visible={visible}
      part={mode}
      className={`qm-synthesis${mode === 'matrix' ? ' qm-wide-page' : ''}`}
      bar={
        <ActionBar file={synthesis.file} {...props}>
          {findings.length > 0 && (
            <Segments<Mode>
              label="Show"
              options={[
                { id: 'document', label: 'Document' },
                { id: 'matrix', label: 'Matrix', title: 'Sessions × Findings' },
              ]}
              value={mode}
              onChange={setMode}
            />
          )}
          {findings.length > 0 && details.length > 0 && (
            <Select
              aria-label="Split counts by a Session detail"
              value={splitNow}
              onChange={({ target }) => setSplit(target.value)}
            >
              <option value="">No split</option>
              {details.map((name) => (
                <option key={name} value={name}>{`Split by ${name}`}</option>
              ))}
            </Select>
          )}
          <Button
            ref={drawerButton}
            small
            kind={drawer ? 'primary' : 'filled'}
            aria-pressed={drawer}
            title="Notes no Finding cites yet"
            onClick={() => setDrawer(!drawer)}
          >
            Uncited notes
          </Button>
          <Button small onMouseDown={keepFocus} onClick={add}>
            Add finding
          </Button>
          {!isEmpty && (
            <ExportMenu
              actions={synthesisExports(ref)}
              title="Share the synthesis: HTML, PDF, Markdown or rich text"
              note="Quotes show Session codes (S01) and timestamps only: no clips, no names."
              onError={onError}
            />
          )}
        </ActionBar>
      }
      caption="Synthesis"
      title={study.name}
      facts={`${plural(findings.length, 'finding')} · ${plural(sessions.length, 'session')} in the Study`}
      side={
        drawer && <UncitedDrawer notes={uncited} onClose={closeDrawer} onOpenView={onOpenView} />
      }
    >
      {isEmpty && around && (
        <EmptyStep
          why={
            notes > 0
              ? `No Findings yet: the agent drafts them from your ${plural(notes, 'Note')}, or add one by hand.`
              : 'No Findings yet: they cite Notes, and this Study has none yet. Take notes on its Sessions first, or add a Finding by hand.'
          }
          cta={agent.next}
        />
      )}
      <OutsideInsights findings={findings} inInsights={around?.inInsights} />
      {mode === 'matrix'
        ? matrix && (
            <Matrix
              matrix={matrix}
              attributes={attributes}
              split={splitNow}
              onShowFinding={openFinding}
              onOpenView={onOpenView}
            />
          )
        : [
            <KeyTakeaway
              key="takeaway"
              synthesis={synthesis}
              onChanged={reload}
              onError={onError}
            />,
            questions.length > 0 && (
              <QuestionCoverage key="coverage" synthesis={synthesis} onShowFinding={openFinding} />
            ),
            <Findings
              key="findings"
              synthesis={synthesis}
              citable={citable}
              split={splitNow}
              editing={editing}
              focus={focus}
              list={list}
              onEdit={setEditing}
              onEdited={(id) => setEditing((now) => (now === id ? null : now))}
              onError={onError}
              onOpenView={onOpenView}
              reload={reload}
            />,
            begun !== null && <NewFinding key="new" headline={begun} onChange={setBegun} />,
            findings.length > 0 && (
              <Button
                key="add"
                kind="quiet"
                icon="plus"
                className="qm-add-finding"
                onMouseDown={keepFocus}
                onClick={add}
              >
                Add finding
              </Button>
            ),
          ]}
    </ViewPage>
  )
}

/** Findings that the company hasn't heard of yet. */
function OutsideInsights({
  findings,
  inInsights,
}: {
  findings: SynthesisRecord['findings']
  /** Ids; none while nobody knows. */
  inInsights: readonly string[] | null | undefined
}) {
  // Null after a failed read and undefined before the first one: neither says anything about the
  // Findings, so nothing is claimed. An empty list is an answer, and counts all of them as
  // outside.
  if (!inInsights) return null
  const count = findings.filter(({ id }) => !inInsights.includes(id)).length
  if (count === 0) return null
  const isOne = count === 1
  // With three Findings and one of them in an Insight, this reads "2 findings aren't"; with none
  // in any, "These findings aren't". A single Finding takes the singular in both branches.
  const which =
    count === findings.length
      ? isOne
        ? "This finding isn't"
        : "These findings aren't"
      : `${plural(count, 'finding')} ${isOne ? "isn't" : "aren't"}`
  return (
    <p className="qm-quiet-text">
      {`${which} in any Insight yet. Add one with Add to insight…, or let the agent turn them into Insights.`}
    </p>
  )
}
