import { messageOf } from '../../core/base/errors'
import { formatBytes } from '../../core/base/text'
import { runResearch } from '../../core/records/run-research'
import { freedText } from '../../core/sessions/model/free-up'
import type { App } from '../app'
import type { MenuItem } from '../platform/platform'

const STUDY = /^studies\/[^/]+$/

/** For a Study in a synced drive: where its recordings' space is, and what can be done about it. */
export async function studyRecordingItems(app: App, path: string): Promise<MenuItem[]> {
  const { workspace } = app
  if (!workspace || !STUDY.test(path)) return []
  const tally = await runResearch(workspace, 'studyRecordings', path).catch(() => null)
  if (!tally || tally.cloud.count + tally.here.count === 0) return []
  const { cloud, here, freeUp } = tally

  /** Not awaited: the menu has closed long before a drive has done it. */
  const runs = (work: () => Promise<string | null>) => () => {
    void work().then(
      (message) => message && void app.platform.ask({ kind: 'none', message }),
      (problem) => void app.platform.ask({ kind: 'warning', message: messageOf(problem) }),
    )
  }
  return [
    {
      label: `Download All Recordings (${formatBytes(cloud.bytes)})`,
      disabled: cloud.count === 0,
      click: runs(async () => {
        await runResearch(workspace, 'downloadAllRecordings', path)
        return null
      }),
    },
    {
      label: `Free Up Space for All Recordings (${formatBytes(here.bytes)})`,
      disabled: here.count === 0 || freeUp !== null,
      ...(freeUp && { detail: freeUp, tooltip: freeUp }),
      click: runs(async () => freedText(await runResearch(workspace, 'freeUpAllRecordings', path))),
    },
    { separator: true },
  ]
}
