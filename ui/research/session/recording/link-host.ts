/** Services that transcripts link to, by their host's name without its ending. */
const SERVICES: Readonly<Record<string, string>> = {
  lookback: 'Lookback',
  dovetail: 'Dovetail',
  dovetailapp: 'Dovetail',
  otter: 'Otter',
  zoom: 'Zoom',
  teams: 'Teams',
  loom: 'Loom',
  userinterviews: 'User Interviews',
  usertesting: 'UserTesting',
  maze: 'Maze',
}

/** Where a link leads, in a word: a known service, else its host. */
export function linkHost(link: string): string {
  if (!URL.canParse(link)) return 'browser'
  const host = new URL(link).hostname.replace(/^www\./, '')
  const name = host.split('.').at(-2) ?? host
  return Object.hasOwn(SERVICES, name) ? SERVICES[name]! : host
}
