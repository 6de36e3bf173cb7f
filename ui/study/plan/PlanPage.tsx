import { type ReactNode, type RefObject, useRef } from 'react'
import type { StudyName } from '../../../core/records/model/records'
import { TextEditor } from '../../editor/TextEditor'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { Empty, ErrorPanel } from '../../kit/states'
import { useStable } from '../../kit/use-stable'
import { useTabTitle } from '../../kit/use-tab-title'
import { ViewPage } from '../../kit/ViewPage'
import type { EditorHandle, ViewProps } from '../../kit/view'
import './plan.css'

interface PlanPageProps {
  view: ViewProps
  /** What the page is called, in its tab too. */
  title: string
  /** What can't be shown when it fails: "this plan". */
  what: string
  error: string | null
  /** Null until it is read. */
  page: {
    study: StudyName
    /** Null while the Study has no such file. */
    file: string | null
    /** What the file holds, after its path. */
    about: string
    /** What belongs there while there is no file. */
    aboutEmpty: string
    /** Links and toggles beside the facts. */
    links?: ReactNode
    warnings?: ReactNode
    side?: { label: string; content: ReactNode }
  } | null
  /** Stands in place of the editor while there is no file. */
  start: { title: string; text: string; label: string; run(): Promise<unknown> }
  editor: RefObject<EditorHandle | null>
}

/** A file of the Study's plan in the editor, with what the app reads in it around. */
export function PlanPage({ view, title, what, error, page, start, editor }: PlanPageProps) {
  const { visible, onEditor, onError } = view
  useTabTitle(view, page && `${page.study.name} · ${title}`)
  const register = useStable((handle: EditorHandle | null) => {
    editor.current = handle
    onEditor(handle)
  })

  if (error)
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title={`Can't show ${what}`} message={error} />
      </ViewPage>
    )
  if (!page) return <ViewPage visible={visible} />
  const { file, side } = page
  return (
    <section className="qm-view qm-plan" hidden={!visible}>
      <ActionBar file={file ?? `${page.study.path}/plan`} folder={!file} {...view} />
      <header className="qm-view-header">
        <div>
          <p className="qm-quiet-text">{page.study.name}</p>
          <h1>{title}</h1>
          <p className="qm-quiet-text">
            {file ? (
              <>
                Plain Markdown in <code>{file}</code>, which you and the agent both edit.{' '}
                {page.about}
              </>
            ) : (
              page.aboutEmpty
            )}
          </p>
        </div>
        {page.links}
      </header>
      {file ? (
        <>
          {page.warnings}
          <div className="qm-plan-columns">
            <TextEditor ref={register} path={file} visible={visible} onError={onError} />
            {side && (
              <aside className="qm-view-side" aria-label={side.label}>
                <h2>{side.label}</h2>
                {side.content}
              </aside>
            )}
          </div>
        </>
      ) : (
        <Empty title={start.title}>
          <p>{start.text}</p>
          <Button kind="primary" onClick={() => start.run().catch(onError)}>
            {start.label}
          </Button>
        </Empty>
      )}
    </section>
  )
}

export const useEditorRef = () => useRef<EditorHandle>(null)
