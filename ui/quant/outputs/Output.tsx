/*
 * Draws one saved result of an Analysis as a section: a heading with an export menu, the content,
 * its base and note, and a description that is edited in place. Output picks the content in a
 * fixed order: a text in missing comes before anything else, then the chart, then a table, then
 * the value. Description sends its text over the bridge, and the same save also confirms a
 * description that is marked as outdated.
 */
import { memo } from 'react'
import type { OutputView } from '../../../core/quant/model/analysis-commands'
import { chartAlt } from '../../../core/quant/model/analysis-records'
import { baseText } from '../../../core/quant/model/number-text'
import { OUTPUT_FORMATS } from '../../../core/quant/model/output-formats'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { SameWords } from '../../kit/draft/SameWords'
import { type ExportAction, ExportMenu, savedText } from '../../kit/ExportMenu'
import { succeeds } from '../../kit/succeeds'
import { useTypedText } from '../../kit/use-typed-text'
import { OutputBase, PlotImage, QuantFigure } from './QuantFigure'
import { QuantTable } from './QuantTable'

/**
 * The kind called value is read as Figure, so the word on the page differs from the one the code
 * compares.
 */
const KIND_LABEL = { chart: 'Chart', value: 'Figure', table: 'Table' } as const

interface OutputProps {
  /** The Analysis's folder. */
  folder: string
  output: OutputView
  /** Somebody asked to see this one. */
  focused: boolean
  /** Its id while somebody writes its description, then null. */
  onDescribe(id: string | null): void
  onError(problem: unknown): void
}

/**
 * One thing that an Analysis saved, which Findings and reports can cite. Charts can be large: it is
 * drawn again only when it changed.
 */
export const Output = memo(function Output(props: OutputProps) {
  // The memo compares props shallowly, so the parent has to hand in the same output object and the
  // same callbacks while nothing changed. A new arrow function for onError at each render would
  // draw the output again each time.
  const { folder, output, focused, onError } = props
  const { result, formats, svg, table, value, missing } = output
  // A null n leaves the count out of the line under the title, while an n of 0 is still shown.
  const { id, kind, title, caption, n, base, note } = result
  return (
    <section id={`output-${id}`} className={focused ? 'qm-output qm-focused' : 'qm-output'}>
      <header>
        <div>
          <h2>{title}</h2>
          <p className="qm-quiet-text">
            {KIND_LABEL[kind]}
            {n !== null && ` · ${baseText(n)}`} · <code>{id}</code>
          </p>
        </div>
        {formats.length > 0 && (
          <ExportMenu
            actions={formats.map((format) => saveAs(folder, id, format))}
            title={
              kind === 'chart'
                ? 'Save this chart as an image'
                : 'Save this table for Excel or another tool'
            }
            onError={onError}
          />
        )}
      </header>
      {caption && <p>{caption}</p>}
      {missing ? (
        <p className="qm-output-warning">{missing}</p>
      ) : kind === 'chart' ? (
        <PlotImage svg={svg} alt={chartAlt(result)} />
      ) : table ? (
        <QuantTable table={table} formats={result.formats} />
      ) : (
        value && <QuantFigure value={value} />
      )}
      <OutputBase base={base} note={note} />
      <Description {...props} />
    </section>
  )
})

/**
 * Stands below its caller, which works because it is first called when an Output renders, after
 * the whole module has been evaluated.
 */
const saveAs = (
  folder: string,
  id: string,
  format: OutputView['formats'][number],
): ExportAction => {
  const { name, hint } = OUTPUT_FORMATS[format]
  return {
    label: `Save as ${name}…`,
    hint,
    // This quillmoor is the one handed to run, and it hides the import of the same name.
    run: async (quillmoor) => savedText(await quillmoor.analysis.saveOutput(folder, id, format)),
  }
}

/** What an output shows, in words that the report and the agent can use. */
function Description({ folder, output, onDescribe, onError }: OutputProps) {
  const { id, description } = output.result
  const saved = description ?? ''
  // Used by the text field and by the Still right button. The button passes the saved text as
  // from, and usually the same words as text, so a save with unchanged words has to go through
  // here too.
  const save = (text: string, from: string) =>
    succeeds(quillmoor.run('research', 'describeOutput', folder, id, text, from), onError)
  // What remains in field is spread onto the textarea, so refused and draft are taken out first:
  // neither is an attribute of it.
  const { refused, draft, ...field } = useTypedText({
    id: `description of ${id}`,
    saved,
    words: 'text',
    onCommit: save,
  })
  return (
    <div className="qm-description">
      <p className="qm-quiet-text">
        Description
        {output.outdated && (
          <>
            <span className="qm-output-warning">
              Description may be out of date: the output changed since it was written
            </span>
            <Button
              kind="quiet"
              small
              title="Mark the description as written for the output as it is now"
              onClick={() => save(field.value.trim(), saved)}
            >
              Still right
            </Button>
          </>
        )}
      </p>
      <textarea
        {...field}
        onFocus={() => {
          // A handler written after the spread replaces the one from the hook, so it has to call
          // that one itself, here and on blur. Without it the hook would not hear that the field
          // was entered or left.
          field.onFocus()
          onDescribe(id)
        }}
        onBlur={(event) => {
          field.onBlur(event)
          onDescribe(null)
        }}
        className="qm-field"
        aria-label={`Description of ${output.result.title}`}
        aria-invalid={refused}
        rows={2}
        placeholder="What this shows, in a sentence or two, for the report and the agent"
      />
      <SameWords draft={draft} />
    </div>
  )
}
