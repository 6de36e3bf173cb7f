/**
 * A call that was muted has no sound there, and a camera's may begin late. The silence takes its time,
 * or all that follows would come too early.
 */
const IN_TIME = 'aresample=async=1:first_pts=0'
/** Two who speak at once are louder than one, and mustn't crackle. */
const NOT_TOO_LOUD = 'alimiter=limit=0.95:level=0'

/** A filter graph that makes one sound, `[heard]`, of a recording's tracks: see `MediaInfo`. */
export function soundGraph(tracks: readonly number[], input = 0): string {
  const inTime = tracks.map((track) => `[${input}:a:${track}]${IN_TIME}`)
  if (inTime.length === 1) return `${inTime[0]}[heard]`
  const apart = inTime.map((track, at) => `${track}[t${at}]`)
  const all = tracks.map((_, at) => `[t${at}]`).join('')
  const mixed = `${all}amix=inputs=${tracks.length}:normalize=0,${NOT_TOO_LOUD}[heard]`
  return [...apart, mixed].join(';')
}

/** ffmpeg's arguments for the same, or for none where there is no track. */
export const heard = (tracks: readonly number[], input = 0): string[] =>
  tracks.length > 1
    ? ['-filter_complex', soundGraph(tracks, input), '-map', '[heard]']
    : ['-map', `${input}:a:${tracks[0] ?? 0}?`, '-af', IN_TIME]
