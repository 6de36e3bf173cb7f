import { messageOf } from '../../core/base/errors'
import { isMapping } from '../../core/base/mapping'
import { formatBytes } from '../../core/base/text'
import type { FreeUpResult, RecordingTally } from '../../core/sessions/model/session'
import { freedText } from '../../core/sessions/model/session'
import type { App } from '../app'
import type { MenuItem } from '../platform/platform'

const STUDY = /^studies\/[^/]+$/

/** For a Study in a synced drive: where its recordings' space is, and what can be done about it. */
export async function studyRecordingItems(app: App, path: string): Promise<MenuItem[]> {
  const { workspace } = app
  if (!workspace || !STUDY.test(path)) return []
  const tally = (await workspace
    .run('research', 'studyRecordings', path)
    .catch(() => null)) as RecordingTally | null
  if (!tally || tally.cloud.count + tally.here.count === 0) return []
  const { cloud, here, freeUp } = tally

  /** Not awaited: the menu has closed long before a drive has done it. */
  const runs = (command: string) => () => {
    void workspace.run('research', command, path).then(
      (result) => {
        const left = isMapping(result) && freedText(result as unknown as FreeUpResult)
        if (left) void app.platform.ask({ kind: 'none', message: left })
      },
      (problem) => void app.platform.ask({ kind: 'warning', message: messageOf(problem) }),
    )
  }
  return [
    {
      label: `Download All Recordings (${formatBytes(cloud.bytes)})`,
      disabled: cloud.count === 0,
      click: runs('downloadAllRecordings'),
    },
    {
      label: `Free Up Space for All Recordings (${formatBytes(here.bytes)})`,
      disabled: here.count === 0 || freeUp !== null,
      ...(freeUp && { detail: freeUp, tooltip: freeUp }),
      click: runs('freeUpAllRecordings'),
    },
    { separator: true },
  ]
}
