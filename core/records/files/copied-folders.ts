import { comparePlain } from '../../base/text'
import { lookInside } from '../../kernel/inside'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { orderKnown } from './known-folders'

interface Carrier {
  folder: string
  /** Empty when it has none. */
  id: string
  /** The lower is the first: a team's machines must agree, and each made the folders at another time. */
  rank?: number
}

export interface CopiedFolder extends Carrier {
  /** The folder that keeps the id. */
  first: string
}

/**
 * Copied folders carry an id twice. Each folder but the first made; `since` reads when what is in a
 * folder was made, and gives null where it doesn't carry the id after all.
 */
export async function copiedFolders(
  workspace: ReadOnlyWorkspace,
  carriers: readonly Carrier[],
  since: (carrier: Carrier) => Promise<string | null>,
): Promise<CopiedFolder[]> {
  const folders = carriers.map(({ folder }) => folder)
  const order = await orderKnown(workspace, folders)
  const claims = new Map<string, Carrier[]>()
  for (const carrier of carriers)
    if (carrier.id) claims.set(carrier.id, [...(claims.get(carrier.id) ?? []), carrier])
  const copies: CopiedFolder[] = []
  for (const claimed of claims.values()) {
    if (claimed.length < 2) continue
    const [first, ...others] = await byAge(workspace, claimed, since, order)
    copies.push(...others.map((other) => ({ ...other, first: first!.folder })))
  }
  return copies
}

async function byAge(
  workspace: ReadOnlyWorkspace,
  claimed: readonly Carrier[],
  since: (carrier: Carrier) => Promise<string | null>,
  order: ReadonlyMap<string, number> | null,
): Promise<Carrier[]> {
  const aged = await Promise.all(
    claimed.map(async (carrier) => {
      const time = await since(carrier)
      if (time === null) return []
      const made =
        order?.get(carrier.folder) ??
        (await lookInside(workspace.root, carrier.folder))?.birthtimeMs ??
        Number.NaN
      return [{ carrier, since: Date.parse(time), made }]
    }),
  )
  return aged
    .flat()
    .sort(
      (a, b) =>
        compareTimes(a.since, b.since) ||
        (a.carrier.rank ?? 0) - (b.carrier.rank ?? 0) ||
        compareTimes(a.made, b.made) ||
        comparePlain(a.carrier.folder, b.carrier.folder),
    )
    .map(({ carrier }) => carrier)
}

/** An unknown time counts as later than any. */
const compareTimes = (a: number, b: number): number =>
  Number.isNaN(a) || Number.isNaN(b) ? Number(Number.isNaN(a)) - Number(Number.isNaN(b)) : a - b
