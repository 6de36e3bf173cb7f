import { memo, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import { RECORD_PART } from '../../../core/records/model/paths'
import { TextEditor } from '../../editor/TextEditor'
import { showsInStudy } from '../../kit/file-kinds'
import { Unreadable } from '../../kit/unread/Unreadable'
import { useStable } from '../../kit/use-stable'
import type { AgentBridge, EditorHandle, PromptRequest, Views } from '../../kit/view'
import type { TabActions } from '../state/use-tabs'
import { FileToImport } from './FileToImport'
import { TabStrip } from './TabStrip'
import { mountOf, type Tab, type Tabs } from './tabs'
import './views-area.css'

/** What every tab gets from the window; none of it changes while the window lives. */
export interface TabServices {
  tabs: TabActions
  onPrompt(request: PromptRequest): void
  onError(problem: unknown): void
  onCommand(id: string, arg?: string): void
  onEditor(key: string, editor: EditorHandle | null): void
}

interface ViewsAreaProps {
  tabs: Tabs
  views: Views
  services: TabServices
  agent: AgentBridge
  skills: readonly SkillInfo[]
  /** Bars between the tabs and the view. */
  bars: ReactNode
  /** Shows while no tab is in front. */
  home: ReactNode
}

/** The open tabs, one of them in front. The others stay as they were left. */
export function ViewsArea(props: ViewsAreaProps) {
  const { tabs, views, services, agent, skills, bars, home } = props
  const stage = useKeyboard(tabs)
  const [above, setAbove] = useState<Element | null>(null)
  return (
    <main className="qm-views">
      {tabs.open.length > 0 && <TabStrip tabs={tabs} actions={services.tabs} />}
      {bars}
      <div ref={setAbove} className="qm-views-above" />
      <section ref={stage} className="qm-views-stage" tabIndex={-1} aria-label="Open view">
        {tabs.open.map((tab) =>
          tab.view ? (
            <ViewTab
              key={mountOf(tab)}
              tab={tab}
              above={above}
              visible={tab.key === tabs.front}
              views={views}
              services={services}
              agent={agent}
            />
          ) : (
            <FileTab
              key={tab.key}
              path={tab.key}
              visible={tab.key === tabs.front}
              edited={skills.find(({ path }) => path === tab.key)?.edited}
              services={services}
            />
          ),
        )}
        {tabs.front === null && home}
      </section>
    </main>
  )
}

/**
 * What the researcher brings to the front gets the keyboard, also from a terminal: first the place
 * of all views, then what the view itself gives it to. The sidebar's tree keeps it, to be walked on;
 * and whoever closes a tab from elsewhere stays there.
 */
function useKeyboard({ open, front }: Tabs) {
  const stage = useRef<HTMLDivElement>(null)
  const before = useRef({ front, count: open.length })
  useLayoutEffect(() => {
    const { front: last, count } = before.current
    before.current = { front, count: open.length }
    if (front === last) return
    const { activeElement } = document
    // An editor came along with its file's new name.
    if (stage.current?.contains(activeElement) && activeElement?.checkVisibility()) return
    const stays = open.length < count || activeElement?.closest('[role=tree]')
    if (!stays || activeElement === document.body) stage.current?.focus({ preventScroll: true })
  }, [front, open])
  return stage
}

const ViewTab = memo(function ViewTab({
  tab: { key, view },
  above,
  visible,
  views,
  services,
  agent,
}: { tab: Tab; above: Element | null; visible: boolean } & Pick<
  ViewsAreaProps,
  'views' | 'services' | 'agent'
>) {
  const { tabs } = services
  const onRetarget = useStable((ref: string, title: string, id?: string) => {
    if (view) tabs.retarget(key, { ...view, ref, title, ...(id && { id }) })
  })
  const onEditor = useStable((editor: EditorHandle | null) => services.onEditor(key, editor))
  const Screen = view && views[view.id]
  if (!Screen) return null
  return (
    <Unreadable above={above} visible={visible} onOpenFile={tabs.openFile}>
      <Screen
        target={view.ref}
        at={view.at}
        visible={visible}
        onOpenFile={tabs.openFile}
        onOpenView={tabs.openView}
        onPrompt={services.onPrompt}
        onRetarget={onRetarget}
        position={tabs.slot(key)}
        onError={services.onError}
        onCommand={services.onCommand}
        agent={agent}
        onEditor={onEditor}
      />
    </Unreadable>
  )
})

const FileTab = memo(function FileTab({
  path,
  visible,
  edited,
  services,
}: {
  path: string
  visible: boolean
  edited: SkillInfo['edited']
  services: TabServices
}) {
  const register = useStable((editor: EditorHandle | null) => services.onEditor(path, editor))
  // An import moves the file: a Session would lose its recording.
  const onImport = RECORD_PART.test(path)
    ? undefined
    : () => services.onCommand('file.import', path)
  return onImport && showsInStudy(path) ? (
    <FileToImport path={path} visible={visible} onImport={onImport} />
  ) : (
    <TextEditor
      ref={register}
      path={path}
      visible={visible}
      isPage
      {...(edited && { edited })}
      {...(onImport && { onImport })}
      onError={services.onError}
    />
  )
})
