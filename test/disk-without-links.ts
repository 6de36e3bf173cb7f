import promises from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { onTestFinished, vi } from 'vitest'

/** No link can be made from now on, as on a USB stick; gives the way back. */
export function diskWithoutLinks(): () => void {
  const refused = vi.spyOn(promises, 'symlink')
  refused.mockRejectedValue(Object.assign(new Error('operation not permitted'), { code: 'EPERM' }))
  syncBuiltinESMExports()
  const restore = () => {
    refused.mockRestore()
    syncBuiltinESMExports()
  }
  onTestFinished(restore)
  return restore
}
