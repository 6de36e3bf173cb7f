/** Three numbers: only those can be told apart as older and newer without a doubt. */
const VERSION = /^\d+\.\d+\.\d+$/
export const isVersion = (text: string): boolean => VERSION.test(text)

export function isNewer(version: string, than: string): boolean {
  const [one, other] = [version, than].map((text) => text.split('.').map(Number))
  const at = one?.findIndex((number, place) => number !== other?.[place]) ?? -1
  return at >= 0 && Number(one?.[at]) > Number(other?.[at])
}
