/*
 * Draws one page with a section for each entry of `MACHINE_ROOM_PARTS`, joining fixed headings and
 * texts with live links. The links come from the Workspace's explorer: each part looks up the
 * explorer section whose id equals its own `section`, so the two must be spelled alike. The
 * Codebook is the exception, with a single button to a fixed view.
 */
import type { ExplorerItem, ExplorerSection } from '../../../core/kernel/model/explorer'
import { CODEBOOK_VIEW } from '../../../core/records/model/codebook-view'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage, ViewSection } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import './machine-room.css'

/** Each is a section of the sidebar too. */
const MACHINE_ROOM_PARTS = [
  {
    section: 'context',
    heading: 'Context',
    text: 'The instructions your agent reads before every request (CLAUDE.md / AGENTS.md).',
  },
  {
    section: 'research.codebook',
    heading: 'Codebook',
    text: 'The codes shared by all Studies; a Study can add its own.',
  },
  {
    section: 'skills',
    heading: 'Skills',
    text: 'The written recipes the agent follows for each research step.',
  },
  { section: 'research.brands', heading: 'Report brands', text: 'How reports look.' },
] as const

/** What the agent works by, whatever the Study. */
export function MachineRoomView({ visible, onOpenFile, onOpenView }: ViewProps) {
  // The query depends on no prop, hence the empty list. `sections` is undefined until it answers,
  // which the lookup below allows for.
  const { data: sections } = useWorkspaceData((quillmoor) => quillmoor.workspace.explorer(), [], {
    visible,
  })
  // A view wins over a path when an item has both, and an item with neither does nothing when
  // pressed.
  const open = ({ view, path }: Pick<ExplorerItem, 'view' | 'path'>) => {
    if (view) onOpenView(view)
    else if (path) onOpenFile(path)
  }
  // Headings and texts don't wait for the explorer, so the page has its shape at once and the
  // links fill in.
  return (
    <ViewPage
      visible={visible}
      caption="Quillmoor"
      title="Machine Room"
      facts="What your agent works by, in every Study of this Workspace."
    >
      {MACHINE_ROOM_PARTS.map(({ section, heading, text }) => (
        <ViewSection key={section} label={heading}>
          <p className="qm-quiet-text">{text}</p>
          {section === 'research.codebook' ? (
            <div className="qm-machine-links">
              <button type="button" className="qm-link" onClick={() => onOpenView(CODEBOOK_VIEW)}>
                Open the Codebook
              </button>
            </div>
          ) : (
            <Links section={sections?.find(({ id }) => id === section)} onOpen={open} />
          )}
        </ViewSection>
      ))}
      <p className="qm-quiet-text" role="note">
        Context, the Codebook and Skills change how your agent works in every Study, so change them
        deliberately; History undoes any change. Report brands only change how reports look.
      </p>
    </ViewPage>
  )
}

function Links({
  section,
  onOpen,
}: {
  /**
   * Undefined while the explorer hasn't answered, and also when it has no section of that id.
   */
  section: ExplorerSection | undefined
  onOpen(item: ExplorerItem): void
}) {
  // No section is not the same as an empty one: nothing is said here, since the items may still be
  // on their way.
  if (!section) return null
  // The explorer itself supplies the words for an empty section.
  if (section.items.length === 0) return <p className="qm-quiet-text">{section.empty}</p>
  return (
    <div className="qm-machine-links">
      {section.items.map((item) => (
        <button key={item.key} type="button" className="qm-link" onClick={() => onOpen(item)}>
          {item.label}
        </button>
      ))}
    </div>
  )
}
