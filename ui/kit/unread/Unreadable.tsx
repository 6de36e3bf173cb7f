import { type ReactNode, useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import { unreadableText } from '../../../core/kernel/model/unreadable-files'
import { Button } from '../Button'
import { Notice } from '../states'
import { type Page, PageContext, type Unread } from './page-context'

/**
 * Around every view: says above it which of its files can't be read now, and what is wrong there.
 * The view itself stays as it was.
 */
export function Unreadable({
  above,
  visible,
  onOpenFile,
  children,
}: {
  /** Where the lines stand. */
  above: Element | null
  visible: boolean
  onOpenFile(path: string): void
  children: ReactNode
}) {
  const [told, setTold] = useState<ReadonlyMap<string, Unread>>(new Map())
  const files = useMemo(
    () =>
      [
        ...new Map(
          [...told.values()].flatMap((each) => each.files).map((file) => [file.path, file]),
        ),
      ].map(([, file]) => file),
    [told],
  )
  const page = useMemo<Page>(
    () => ({
      files,
      tell: (source, unread) =>
        setTold((before) => {
          if (!unread && !before.has(source)) return before
          const next = new Map(before)
          if (unread) next.set(source, unread)
          else next.delete(source)
          return next
        }),
    }),
    [files],
  )
  const error = [...told.values()].find((each) => each.error !== null)?.error
  return (
    <PageContext value={page}>
      {children}
      {above &&
        visible &&
        createPortal(
          <>
            {error && (
              <Notice tone="warning">
                <span>{`This page can't be read again, and stays as it was. ${error}`}</span>
              </Notice>
            )}
            {files.map((file) => (
              <Notice key={file.path} tone="warning">
                <span>{unreadableText(file)}</span>
                <Button small onClick={() => onOpenFile(file.path)}>
                  Open as file
                </Button>
              </Notice>
            ))}
          </>,
          above,
        )}
    </PageContext>
  )
}
