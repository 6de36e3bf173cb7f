import type { ComponentType } from 'react'
import type { View, ViewPlace, ViewTarget } from '../../core/kernel/model/navigation'

/** What a tab shows, and where in it to go; without a place an open view stays where it is. */
export interface PlacedView extends View {
  at?: ViewPlace
}

/** Each press leads there, also one on the same evidence as before. */
export const placedView = ({ view, at }: ViewTarget): PlacedView =>
  at ? { ...view, at: { ...at } } : view

/** Where a view stands when the researcher leaves it, so that Back leads there again. */
export type Position = Omit<ViewPlace, 'play'>

/** A view that can say where it stands keeps a function here, and null when it goes. */
export interface PositionSlot {
  current: (() => Position | undefined) | null
}

/** One line of text asked for in a small dialog. */
export interface PromptRequest {
  title: string
  label: string
  initial?: string
  confirm: string
  /** Shown while the action runs. */
  working?: string
  /** Gets the trimmed text. When it fails, the dialog stays open with the error. */
  onSubmit(text: string): unknown
  /** A second way out; gets the trimmed text, which may be empty. */
  alternative?: { label: string; run(text: string): void }
}

/** What the owner of a text editor can ask of it. */
export interface EditorHandle {
  /** Saves what is typed now; settles once that is done, and fails when it can't be. */
  save(): Promise<void>
  /** Its file has another path now: what is typed goes there. */
  movedTo(path: string): void
  /** Lines count from 1. */
  moveToLine(line: number): void
  /** The researcher wants to go on there: the editor takes the keyboard too. */
  showLine(line: number): void
  /** The whole text and the cursor's line in it; null while something is selected. */
  cursor(): { doc: string; line: number } | null
  /** Null when nothing is selected. */
  selection(): { from: number; to: number; code: string } | null
}

/** The research journey's next step as one button. */
export interface CallToAction {
  label: string
  /** Done by the researcher in the app; else the agent does it. */
  hand: boolean
  title?: string
  disabled: boolean
  run(): void
}

/** The researcher's agent, as every view reaches it. */
export interface AgentBridge {
  /** An agent runs in a terminal. Asking works without one too: it is started first. */
  ready: boolean
  /** Types into the agent's input; the researcher presses Return. */
  ask(text: string): void
  /** Opens the agent's set-up. */
  connect(): void
  /** Names of the Workspace's skills. */
  skills: readonly string[]
  runSkill(name: string, context?: string): void
  next: CallToAction
}

/**
 * What the shell gives every view. Its tab stays mounted behind others, and a
 * new `target` is a new component: state need not be reset by hand.
 */
export interface ViewProps {
  /** The reference of what the view shows: an id, a folder, or a fixed word. */
  target: string
  /** Where to go; a new object each time somebody asks to go there. */
  at?: ViewPlace
  /** Its tab is in front. */
  visible: boolean
  onOpenFile(path: string): void
  onOpenView(view: PlacedView): void
  onPrompt(request: PromptRequest): void
  /** The tab now shows this under that title, as after a rename; with an `id`, in another kind of view. */
  onRetarget(ref: string, title: string, id?: string): void
  position: PositionSlot
  /** Shows in the status bar what failed: the error as it was caught, or a sentence. */
  onError(problem: unknown): void
  /** Runs one of the shell's commands; see `commands/run-command.ts`. */
  onCommand(id: string, arg?: string): void
  agent: AgentBridge
  /** Hands over the editor inside the view, so that Save reaches it; null when it goes. */
  onEditor(editor: EditorHandle | null): void
}

export type Views = Readonly<Record<string, ComponentType<ViewProps>>>
