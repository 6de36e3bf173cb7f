import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { Slots } from '../../shell/slots'
import { clashTitle } from './ClashList'

/** Over the view: two Macs changed a file at once, and the drive kept both. */
export const ConflictBar: Slots['ConflictBar'] = ({ copies, onOpen }) =>
  copies.length > 0 && (
    <Notice tone="warning">
      <span>
        {copies.length === 1 ? (
          <>
            <strong>{clashTitle(copies[0]!.original, copies[0]!.name)}</strong> was
          </>
        ) : (
          <>
            <strong>{copies.length} files</strong> were
          </>
        )}{' '}
        changed on two Macs at once, and the drive kept both versions.
      </span>
      <Button small onClick={onOpen}>
        Pick what to keep…
      </Button>
    </Notice>
  )
