import { Button } from '../../kit/Button'
import { NoteFeed, type NoteFeedProps } from './NoteFeed'

interface NotesPaneProps extends NoteFeedProps {
  /** Where the Notes are written. */
  file: string
  onOpenFile(path: string): void
}

/** A page's Notes beside what they are about. */
export const NotesPane = ({ file, onOpenFile, ...feed }: NotesPaneProps) => (
  <div className="qm-notes-pane">
    <NoteFeed {...feed} />
    {feed.notes.length > 0 && (
      <Button kind="quiet" small onClick={() => onOpenFile(file)}>
        Open notes.yaml
      </Button>
    )}
  </div>
)
