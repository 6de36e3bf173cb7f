import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react'
import { isProse } from '../../core/base/join/join-text'
import { basename } from '../../core/base/text'
import type { SkillInfo } from '../../core/kernel/model/skills'
import { quillmoor, quillmoorForThisWorkspace } from '../bridge/quillmoor'
import { beforeLeaving, workspaceNow } from '../bridge/transport'
import { Button } from '../kit/Button'
import { tellOfQuestion, wordTaker } from '../kit/draft/left-words'
import { SameWords } from '../kit/draft/SameWords'
import { keptAs } from '../kit/kept'
import { ErrorPanel } from '../kit/states'
import { useLatest } from '../kit/use-latest'
import { useStable } from '../kit/use-stable'
import type { EditorHandle } from '../kit/view'
import { saveWhenBack, takeWaiting } from '../kit/when-back'
import { type CodeEditor, createCodeEditor, type RunRequest } from './code-editor'
import { EditedFile, type FileState, NEW_FILE } from './edited-file'
import './editor.css'
import { SkillEditedBar } from './SkillEditedBar'

export interface TextEditorProps {
  /** Workspace path. */
  path: string
  visible: boolean
  /** The file's own page, which its path names. */
  isPage?: boolean
  /** How a built-in skill differs from the app's text. */
  edited?: SkillInfo['edited']
  /** Brings in a recording or another file that no editor shows. */
  onImport?(): void
  /** Gets code to run on ⌘↵. */
  onRun?(code: RunRequest): void
  /** Stands at the end of the editor's bar. */
  hint?: string
  onError(problem: unknown): void
  ref?: Ref<EditorHandle>
}

/** Edits a text file of the Workspace in place; there is no save button. */
export const TextEditor = (props: TextEditorProps) => <Editor key={props.path} {...props} />

/** What an editor tells whoever shows it now. */
interface Shown {
  onState(state: FileState): void
  runner(): ((code: RunRequest) => void) | null
}

interface Editing {
  editor: CodeEditor
  file: EditedFile
  shown: Shown
  /** The keyboard was in it when its tab went. */
  hadFocus: boolean
  stop(): void
}

/** By Workspace and path: editors whose file has another path now, on their way to its new tab. */
const moved = new Map<string, Editing>()

const savedAs = (path: string) => `text ${path}`

function startEditing(path: string, shown: Shown): Editing {
  const editing = { shown, hadFocus: true } as Editing
  const { workspace, history } = quillmoorForThisWorkspace()
  const editor = createCodeEditor({
    path,
    onChange: () => file.changed(),
    onLeave: () => void file.save(true),
    runner: () => editing.shown.runner(),
  })
  const file = new EditedFile(
    path,
    {
      ...workspace,
      async wasTakenBack(path) {
        const last = (await history.list()).find(({ files }) =>
          files.some((file) => file.path === path),
        )
        return last?.undoes !== undefined
      },
      offer: wordTaker(),
    },
    editor,
    (state) => editing.shown.onState(state),
    (path) => keptAs(savedAs(path)),
  )
  // This editor goes on with what the one before couldn't save.
  takeWaiting(savedAs(path))
  const leave = () => void file.save(true)
  const stops = [
    quillmoor.workspace.onChanged((changes) => file.noticed(changes)),
    beforeLeaving(() => file.saveAtOnce()),
  ]
  window.addEventListener('blur', leave)
  return Object.assign(editing, {
    editor,
    file,
    stop() {
      for (const stop of stops) stop()
      window.removeEventListener('blur', leave)
    },
  })
}

function Editor(props: TextEditorProps) {
  const { path, visible, isPage, edited, onImport, onRun, hint, onError, ref } = props
  const box = useRef<HTMLDivElement>(null)
  const editing = useRef<Editing>(null)
  const [state, setState] = useState<FileState>(NEW_FILE)
  const runner = useLatest(onRun ?? null)
  const report = useStable(onError)

  // At once, or a letter typed while an editor moves to its file's new tab would be lost.
  useLayoutEffect(() => {
    if (!box.current) return
    const idOf = (path: string) => `${workspaceNow()} ${path}`
    const id = idOf(path)
    const shown: Shown = { onState: setState, runner: () => runner.current }
    const known = moved.get(id)
    moved.delete(id)
    const current = known ?? startEditing(path, shown)
    const { editor, file } = current
    current.shown = shown
    editing.current = current
    editor.showIn(box.current, path)
    if (known) {
      setState(file.now)
      if (known.hadFocus) editor.focus()
    } else file.open()
    return () => {
      current.hadFocus = editor.hasFocus()
      const lastSave = async () => {
        await file.close()
        const { failure, now, place } = file
        if (failure) {
          saveWhenBack(savedAs(place), lastSave)
          // What to do comes first: the status bar cuts the rest.
          report(
            `Couldn't save ${basename(path)}: open it again to keep what you typed. ${failure}`,
          )
        } else if (now.questions.length > 0) tellOfQuestion()
      }
      const close = () => {
        current.stop()
        void lastSave()
        editor.destroy()
      }
      if (file.place === path) return close()
      const next = idOf(file.place)
      moved.set(next, current)
      // Whoever shows the file under its new path does so at once, or not at all.
      setTimeout(() => {
        if (moved.get(next) === current && moved.delete(next)) close()
      })
    }
  }, [path, runner, report])

  useEffect(() => {
    const { current } = editing
    if (!current) return
    if (!visible) current.file.save(true)
    else if (current.hadFocus) current.editor.focus()
    current.hadFocus = true
  }, [visible])

  useImperativeHandle(
    ref,
    () => ({
      async save() {
        const file = editing.current?.file
        await file?.save()
        if (file?.failure) throw new Error(`Couldn't save ${basename(path)}: ${file.failure}`)
      },
      movedTo: (path) => editing.current?.file.movedTo(path),
      moveToLine: (line) => editing.current?.editor.moveToLine(line),
      showLine(line) {
        editing.current?.editor.moveToLine(line)
        editing.current?.editor.focus()
      },
      cursor: () => editing.current?.editor.cursor() ?? null,
      selection: () => editing.current?.editor.selection() ?? null,
    }),
    [path],
  )

  const { problem, questions } = state
  const Path = isPage ? 'h1' : 'span'
  const current = () => editing.current?.editor.read() ?? ''
  /** The button that was pressed goes with its bar. */
  const backToText = () => requestAnimationFrame(() => editing.current?.editor.focus())
  return (
    <section className="qm-editor" hidden={!visible}>
      {edited && (
        <SkillEditedBar
          path={path}
          edited={edited}
          current={current}
          beforeReset={async () => editing.current?.file.save(true)}
          onReset={async () => editing.current?.file.reload()}
          onError={onError}
        />
      )}
      <header className="qm-editor-bar">
        <Path className="qm-mono qm-cut qm-selectable" title={path}>
          {path}
        </Path>
        <StateText state={state} />
        {hint && <span className="qm-editor-hint">{hint}</span>}
      </header>
      {problem !== null && (
        <div className="qm-editor-problem">
          <ErrorPanel title="Can't open this file" message={problem} />
          {onImport && (
            <Button kind="primary" onClick={onImport}>
              Import into a Study…
            </Button>
          )}
        </div>
      )}
      <div ref={box} className="qm-editor-text" hidden={problem !== null} />
      {questions.length > 0 && (
        <div className="qm-editor-questions">
          <SameWords<{ text: string }>
            draft={{
              questions: questions.map((clash) => ({
                ...clash,
                field: 'text',
                key: `${path} ${clash.theirs}`,
                // A file of values or code can't hold both.
                isLine: !isProse(path),
                pick: undefined,
              })),
              pick(clash, side) {
                editing.current?.file.answer(clash, side)
                backToText()
              },
            }}
          />
        </div>
      )}
    </section>
  )
}

const StateText = ({ state: { status, failure, deleted } }: { state: FileState }) => (
  <>
    {status === 'saving' && <span role="status">Saving…</span>}
    {status === 'saved' && <span role="status">Saved</span>}
    {status === 'failed' && (
      <span className="qm-editor-failure" role="alert">
        Couldn't save: {failure}
      </span>
    )}
    {deleted && (
      <span className="qm-editor-failure" role="status">
        Deleted outside Quillmoor. Typing here puts it back.
      </span>
    )}
  </>
)
