import { type Ref, useEffect, useState } from 'react'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import { quillmoor } from '../../bridge/quillmoor'
import type { EditorHandle } from '../view'

export interface TextEditorProps {
  /** Workspace path. */
  path: string
  visible: boolean
  /** How a built-in skill differs from the app's text. */
  edited?: SkillInfo['edited']
  /** Gets code to run on ⌘↵: the selection, or the whole text with the cursor's line. */
  onRun?(code: { code: string } | { doc: string; line: number }): void
  /** Stands at the end of the editor's bar. */
  hint?: string
  onError(message: string): void
  ref?: Ref<EditorHandle>
}

/** Shows a file; editing it isn't here yet. */
export function TextEditor({ path, visible }: TextEditorProps) {
  const [text, setText] = useState('')
  useEffect(() => {
    quillmoor.workspace.readFile(path).then(setText, (problem) => setText(String(problem)))
  }, [path])
  return <pre hidden={!visible}>{text}</pre>
}
