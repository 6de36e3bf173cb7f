import { basename, dirname } from '../../../core/base/text'
import { Button } from '../../kit/Button'
import { Empty } from '../../kit/states'
import { ViewPage } from '../../kit/ViewPage'

/** The page of a recording, document or table that lies in the folder, but in no Study. */
export const FileToImport = ({
  path,
  visible,
  onImport,
}: {
  path: string
  visible: boolean
  onImport(): void
}) => (
  <ViewPage visible={visible} caption={dirname(path)} title={basename(path)}>
    <Empty title="Not imported yet">
      <p>Once it is imported, a recording plays in its Session, and a document or table is read.</p>
      <Button kind="primary" onClick={onImport}>
        Import into a Study…
      </Button>
    </Empty>
  </ViewPage>
)
