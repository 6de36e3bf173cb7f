/*
 * Reads one document with its notes and hands both to `SourcePage`, along with `reload`. Until
 * there is data it shows an empty page, or the error if the read failed. Each read also stores the
 * document's folder, which then decides which workspace changes call for another read.
 */
import { useRef } from 'react'
import { ErrorPanel } from '../../kit/states'
import { useTabTitle } from '../../kit/use-tab-title'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { SourcePage } from './SourcePage'

/** One Document: its text, and the Notes on its passages. */
export function SourceView(props: ViewProps) {
  const { target, visible } = props
  // Null until the first read succeeds, and until then each change counts as relevant. Being a
  // ref, it can be set during a read without causing a render.
  const folder = useRef<string | null>(null)
  const { data, error, reload } = useWorkspaceData(
    async (quillmoor) => {
      const read = await quillmoor.run('research', 'readSourceNotes', target)
      folder.current = read.source.folder
      return read
    },
    [target],
    {
      // A long text isn't read again for whatever happens elsewhere.
      when: (changes) =>
        changes.some(
          ({ path, nodeKind }) =>
            folder.current === null ||
            nodeKind === 'dir' ||
            path.startsWith(`${folder.current}/`) ||
            /(^|\/)(codebook|study)\.yaml$/.test(path),
        ),
    },
  )
  useTabTitle(props, data?.source.title)
  if (data) return <SourcePage {...props} loaded={data} reload={reload} />
  return (
    <ViewPage visible={visible}>
      {error && <ErrorPanel title="Can't show this document" message={error} />}
    </ViewPage>
  )
}
