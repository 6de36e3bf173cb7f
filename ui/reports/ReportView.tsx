/*
 * Shows a report as it will look, with its form and brand to choose, its exports and the things to
 * check. ReportView loads the report and ReportPage draws it; a choice is written first and the
 * report is then read again, which brings new html to the PageFrame. When that page has loaded,
 * and again when the view comes to the front, useMisfits fits its slides, and Notices lists what
 * didn't fit along with the report's own warnings.
 */
import { useEffect, useState } from 'react'
import { plural } from '../../core/base/text'
import { studyRef } from '../../core/records/model/records'
import type { ReportOptions } from '../../core/reports/model/commands'
import { fitSlides, misfitWarning } from '../../core/reports/model/fit-slides'
import { pageReady } from '../../core/reports/model/page-ready'
import type { ReportSummary } from '../../core/reports/model/report-summary'
import { quillmoor } from '../bridge/quillmoor'
import { ActionBar } from '../kit/ActionBar'
import { Button, Segments } from '../kit/Button'
import { ExportMenu } from '../kit/ExportMenu'
import { Select } from '../kit/fields'
import { LoadedPage } from '../kit/LoadedPage'
import { usePageFocus } from '../kit/use-page-focus'
import { useTabTitle } from '../kit/use-tab-title'
import { useWorkspaceData } from '../kit/use-workspace-data'
import type { ViewProps } from '../kit/view'
import { PageFrame } from './PageFrame'
import './report.css'
import { reportExports } from './report-exports'

/** A report as it will look, with what to check before others see it. */
export function ReportView(props: ViewProps) {
  const { target, visible } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'readReport', target),
    [target],
    { visible, keep: true },
  )
  // The inner visible comes from LoadedPage and hides the outer one, and ReportPage has to get
  // this one. It is set after the spread of props, which would otherwise overwrite it.
  return (
    <LoadedPage data={data} error={error} title="Can't show this report" visible={visible}>
      {(data, visible) => <ReportPage {...props} visible={visible} report={data} reload={reload} />}
    </LoadedPage>
  )
}

interface ReportPageProps extends ViewProps {
  report: ReportSummary
  reload(): Promise<void>
}

function ReportPage({ report, reload, ...props }: ReportPageProps) {
  const { visible, onOpenView, onError } = props
  const { path, title, study, form, html } = report
  useTabTitle(props, title)
  // PageFrame puts the newest loaded page in this ref before it calls loaded, so focusing and
  // measuring work on the new page even while the old one is still in front.
  const frame = usePageFocus<HTMLIFrameElement>(visible)
  const [misfits, measure] = useMisfits(frame, visible)
  // The page comes later than the view, which had nothing yet to give the keyboard to.
  const loaded = () => {
    // The keyboard goes to the page only if the focus is on something around the frame, such as
    // the body. Somebody who is in the brand list keeps their place, because the list doesn't
    // contain the frame.
    if (visible && document.activeElement?.contains(frame.current)) frame.current?.focus()
    // Hands back the promise of measure, which PageFrame awaits before it shows a changed page.
    // Without the return the page would be swapped in before its slides were fitted.
    return measure()
  }
  // Reads the report again even if the command failed, so that the controls go back to what is
  // saved. Only the option that changed is passed, for example { form: 'document' }.
  const choose = async (options: ReportOptions) => {
    await quillmoor.run('research', 'setReportOptions', path, options).catch(onError)
    await reload()
  }

  return (
    <section className="qm-view qm-report" hidden={!visible}>
      <ActionBar file={path} {...props}>
        <Segments<ReportSummary['form']>
          label="Form"
          options={[
            { id: 'deck', label: 'Deck', title: 'One slide per section, for presenting' },
            { id: 'document', label: 'Document', title: 'Pages that read on their own' },
          ]}
          value={form}
          onChange={(next) => choose({ form: next })}
        />
        <BrandChoice {...props} report={report} onChoose={(brand) => choose({ brand })} />
        <ExportMenu
          primary
          actions={reportExports(path)}
          title="Save the report as PDF, PowerPoint or Word, in its brand"
          note="Quotes show Session codes (S01) and timestamps only: no names."
          onError={onError}
        />
      </ActionBar>
      <div className="qm-report-head">
        <header className="qm-view-header">
          <p className="qm-quiet-text">
            <button
              type="button"
              className="qm-link"
              onClick={() =>
                onOpenView({ id: 'research.study', ref: studyRef(study), title: study.name })
              }
            >
              {study.name}
            </button>
            {' · Report'}
          </p>
          <h1 title={title}>{title}</h1>
          <p className="qm-quiet-text">{factsOf(report)}</p>
        </header>
        <Notices report={report} misfits={misfits} />
      </div>
      <PageFrame
        ref={frame}
        html={html}
        title={`${title} preview`}
        className="qm-report-preview"
        onLoad={loaded}
      />
    </section>
  )
}

/** Fits the slides of the preview as printing does, and tells which don't. */
function useMisfits(
  frame: React.RefObject<HTMLIFrameElement | null>,
  visible: boolean,
): [warnings: readonly string[], measure: () => void] {
  const [warnings, setWarnings] = useState<readonly string[]>([])
  // Async although the hook's type says void: the caller in ReportPage relies on getting the
  // promise. It ends early without touching the warnings when there is no page or the view is
  // hidden.
  const measure = async () => {
    const page = frame.current?.contentDocument
    // What is hidden has no size.
    if (!page || !visible) return
    // A page without slides has nothing to fit, so warnings left from a deck are cleared when the
    // form changes to a document.
    if (!page.querySelector('.slide')) return setWarnings([])
    await pageReady(page)
    // The frame may have got another page during the wait. The result for the old one is then
    // dropped, or it would overwrite the warnings of the page now shown.
    if (frame.current?.contentDocument === page) setWarnings(fitSlides(page).map(misfitWarning))
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is measured when it comes to the front
  useEffect(() => {
    // A page that loaded while the view was hidden was skipped by measure, so this catches up. On
    // the first render there is usually no page yet, and the load measures it instead.
    if (visible) measure()
  }, [visible])
  return [warnings, measure]
}

function factsOf({ form, sections, clips, outputs }: ReportSummary): string {
  // Counts of zero turn into false and are filtered out before joining. With 0 clips and 2 outputs
  // the line goes straight from the slides to the charts, with no empty separator between them.
  return [
    form === 'deck' ? 'Deck' : 'Document',
    `a cover and ${plural(sections, form === 'deck' ? 'slide' : 'section')}`,
    clips > 0 && plural(clips, 'clip'),
    outputs > 0 && plural(outputs, 'chart or table', 'charts or tables'),
    'quotes show Session codes and timestamps, never names',
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Picks the brand and leads to its settings. What it passes to onChoose is the id of the brand,
 * not its name.
 */
function BrandChoice({
  report: { brand },
  visible,
  onOpenView,
  onChoose,
}: Pick<ReportPageProps, 'report' | 'visible' | 'onOpenView'> & {
  onChoose(brand: string): void
}) {
  // A list that can't be read counts as an empty one: the choice is then disabled and still shows
  // the report's current brand.
  const { data } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'listBrands').catch(() => []),
    [],
    { visible },
  )
  const presets = data ?? []
  // False for a brand that isn't among the presets, and also while the list is loading. The brand
  // is then put in front of the presets, since the select needs an option for its value: brand x
  // with presets a and b gives x, a, b. There is nothing to edit in that case, so the button is
  // disabled.
  const isPreset = presets.some(({ id }) => id === brand.id)
  return (
    <>
      <Select
        aria-label="Brand"
        title="The brand preset: colours, fonts, logo, cover and footer lines"
        value={brand.id}
        disabled={presets.length === 0}
        onChange={({ target }) => onChoose(target.value)}
      >
        {(isPreset ? presets : [brand, ...presets]).map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
      <Button
        kind="quiet"
        small
        disabled={!isPreset}
        title={
          isPreset
            ? 'Colours, fonts, logo, cover and footer lines, in the Brand view'
            : 'This report uses the built-in look: there is no preset in reports/brands/ to edit'
        }
        onClick={() => onOpenView({ id: 'research.brand', ref: brand.id, title: brand.name })}
      >
        Edit brand
      </Button>
    </>
  )
}

/**
 * Warnings and misfits go through a Set because Notice uses each text as its key, and a double
 * would clash. The questions left out are joined into one sentence, which gets a full stop only if
 * it doesn't end like a sentence already: "Who pays" becomes "Who pays." while "Who pays?" stays.
 */
const Notices = ({
  report: { problems, warnings, questionsLeftOut },
  misfits,
}: {
  report: ReportSummary
  misfits: readonly string[]
}) => (
  <>
    <Notice
      tone="danger"
      heading={(count) =>
        count === 1 ? "One thing can't be shown" : `${count} things can't be shown`
      }
      texts={problems}
    />
    <Notice
      tone="warning"
      heading={(count) =>
        `${count === 1 ? 'One thing' : `${count} things`} to check before you share it`
      }
      texts={[...new Set([...warnings, ...misfits])]}
    />
    {questionsLeftOut.length > 0 && (
      <p className="qm-quiet-text">
        {`Not in this report: ${questionsLeftOut.join(' · ').replace(/\P{STerm}$/u, '$&.')} Cite a question as [[rq-…]] to give it a chapter, or list it under what the study could not answer yet.`}
      </p>
    )}
  </>
)

/**
 * Draws nothing for an empty list, so heading is only called with a count of 1 or more.
 */
const Notice = ({
  tone,
  heading,
  texts,
}: {
  tone: 'danger' | 'warning'
  heading(count: number): string
  texts: readonly string[]
}) =>
  texts.length > 0 && (
    <section className={`qm-report-notice qm-report-${tone}`}>
      <h2>{heading(texts.length)}</h2>
      <ul>
        {texts.map((text) => (
          <li key={text}>{text}</li>
        ))}
      </ul>
    </section>
  )
