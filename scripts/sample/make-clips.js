// Makes the sample's recordings anew after their words or pictures changed:
// `node scripts/sample/make-clips.js`. Needs Debian's `flite`, `ffmpeg` and `chromium`.
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import puppeteer from 'puppeteer-core'
import { interviews } from './interviews.js'
import { portrait, STYLE } from './screens.js'

const root = fileURLToPath(new URL('../..', import.meta.url))
const out = join(root, 'resources/sample')
const INTERVIEWER = { name: 'rms', pitch: 1, tempo: 1.04 }
/**
 * Samples a second for all sound here. The noise and the AAC output in film spell out 16000
 * themselves, so they must change along with it.
 */
const RATE = 16_000
/** Pictures a second: enough for a mouth. */
const FPS = 8
const BETWEEN_SENTENCES = 0.22
const BETWEEN_SPEAKERS = 0.55
const LEAD = 0.8
/**
 * The root mean square that levelled aims at, in 16-bit samples; loudness takes a quarter of it as
 * its threshold.
 */
const SPEECH_LEVEL = 3600

/**
 * Gives back what ffmpeg writes to stdout. Node's usual limit of 1 MB would hold about 33 seconds
 * of raw sound.
 */
const ffmpeg = (...args) =>
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...args], { maxBuffer: 1e9 })
const silence = (seconds) => new Int16Array(Math.round(seconds * RATE))

/** One sentence as samples, without the silence around it. */
function say(text, { name, pitch, tempo }, folder) {
  const file = join(folder, 'sentence.wav')
  // The voices stumble over the curly and the compound.
  execFileSync('flite', [
    '-voice',
    name,
    '-t',
    text.replace('Hearthboard', 'Hearth board'),
    '-o',
    file,
  ])
  // This filter cuts silence at the start, so the sound is reversed to cut its end too, then
  // turned back.
  const trim = 'silenceremove=start_periods=1:start_threshold=-45dB'
  const filters = [
    trim,
    'areverse',
    trim,
    'areverse',
    `rubberband=pitch=${pitch}:tempo=${tempo}:formant=shifted`,
  ]
  const raw = ffmpeg(
    '-i',
    file,
    '-af',
    filters.join(','),
    '-ac',
    '1',
    '-ar',
    `${RATE}`,
    '-f',
    's16le',
    '-',
  )
  // A Buffer may be a view into a larger block, hence the offset; two bytes make one sample, hence
  // the halved length.
  return levelled(new Int16Array(raw.buffer, raw.byteOffset, raw.length >> 1))
}

const loudnessOf = (samples) =>
  Math.sqrt(samples.reduce((sum, value) => sum + value * value, 0) / samples.length)

/** Every sentence as loud as the others, and never clipped. */
function levelled(samples) {
  // Starting at 1 keeps pure silence from dividing by zero: its gain is then 30,000, and zeros
  // stay zeros.
  const peak = samples.reduce((most, value) => Math.max(most, Math.abs(value)), 1)
  // The smaller gain wins. With a loudness of 1800 and a peak of 20,000, the level asks for 2 but
  // the peak allows 1.5, so that sentence stays quieter.
  const gain = Math.min(SPEECH_LEVEL / loudnessOf(samples), 30_000 / peak)
  return samples.map((value) => Math.round(value * gain))
}

/**
 * Lines alternate, so an even index is the interviewer. Times are read off the count of samples so
 * far, which keeps the segments in step with the sound.
 */
function speak({ voice, lines }, folder) {
  const pieces = [silence(LEAD)]
  let length = pieces[0].length
  const add = (piece) => {
    pieces.push(piece)
    length += piece.length
  }
  const at = () => Math.round((length / RATE) * 100) / 100
  const segments = lines.map(([text], index) => {
    const start = at()
    // The lookbehind leaves each mark with its sentence: “Not yet. There was nothing in it.” gives
    // two, with a pause before the second.
    for (const [nth, sentence] of text.split(/(?<=[.?!]) /).entries()) {
      if (nth > 0) add(silence(BETWEEN_SENTENCES))
      add(say(sentence, index % 2 === 0 ? INTERVIEWER : voice, folder))
    }
    // Taken before the pause is added, so the gap between speakers belongs to no segment.
    const end = at()
    add(silence(BETWEEN_SPEAKERS))
    return { start, end, speaker: index % 2 === 0 ? 'Interviewer' : 'Participant', text }
  })
  const samples = new Int16Array(length)
  let offset = 0
  for (const piece of pieces) {
    samples.set(piece, offset)
    offset += piece.length
  }
  return { segments, samples }
}

/** Whether somebody is heard in each picture's time. */
function loudness(samples) {
  // 16,000 / 8 makes 2000 samples a picture; a shorter rest at the end still gets one.
  const step = RATE / FPS
  return Array.from({ length: Math.ceil(samples.length / step) }, (_, frame) => {
    return loudnessOf(samples.subarray(frame * step, (frame + 1) * step)) > SPEECH_LEVEL / 4
  })
}

/**
 * The HTML is handed to the browser as text, with no folder to load files from, so the fonts
 * travel inside it.
 */
const font = (weight) =>
  `@font-face { font-family: 'IBM Plex Sans'; font-weight: ${weight}; src: url(data:font/woff2;base64,${readFileSync(
    join(
      root,
      `node_modules/@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-${weight}-normal.woff2`,
    ),
    'base64',
  )}) }`
const fonts = [400, 500, 600].map(font).join('\n')

const html = (screen, person, look) => `<!doctype html><style>${fonts}${STYLE}</style>
  <header><b></b></header><main>${screen}</main>
  <aside class="${look.talks ? 'speaks' : ''}">${portrait(person, look)}</aside>`

async function film(page, { lines, person, slug }, { segments, samples }, folder) {
  // A line has at most five looks, since an open mouth needs talking and rules out a blink. Each
  // is drawn once and its file reused for later frames.
  const pictures = new Map()
  const draw = async (line, look) => {
    const key = `${line}-${look.talks}-${look.speaks}-${look.blinks}`
    if (!pictures.has(key)) {
      const file = join(folder, `${slug}-${key}.png`)
      await page.setContent(html(lines[line][1], person, look))
      // A screenshot before the fonts are ready could show a substitute.
      await page.evaluate(() => document.fonts.ready)
      await page.screenshot({ path: file })
      pictures.set(key, file)
    }
    return pictures.get(key)
  }
  const frames = []
  for (const [frame, isLoud] of loudness(samples).entries()) {
    const time = frame / FPS
    // The screen changes 0.3 s before its line is heard. At time 0 the first line, which starts at
    // 0.8, isn't found yet: -1 becomes 0.
    const line = Math.max(
      0,
      segments.findLastIndex(({ start }) => start <= time + 0.3),
    )
    const talks = segments[line].speaker === 'Participant' && time < segments[line].end
    // An open mouth for two pictures of three looks like speech, not like a yawn.
    const speaks = talks && isLoud && frame % 3 !== 2
    // The eyes close for two pictures in 31, a quarter second about every four, unless the mouth
    // is open.
    frames.push(await draw(line, { talks, speaks, blinks: !speaks && frame % 31 < 2 }))
  }
  const list = join(folder, `${slug}.txt`)
  // Each picture lasts 0.125 s. The paths are absolute, which ffmpeg's concat accepts with -safe
  // 0.
  writeFileSync(list, frames.map((file) => `file '${file}'\nduration ${1 / FPS}\n`).join(''))
  const sound = join(folder, `${slug}.raw`)
  writeFileSync(sound, Buffer.from(samples.buffer))
  // A little room around dry voices, and a quiet hiss, as calls have.
  const room =
    '[1:a]highpass=f=90,aecho=0.9:0.9:17|29:0.10|0.06[voice];anoisesrc=c=pink:a=0.0012:r=16000[hiss];[voice][hiss]amix=duration=first:normalize=0[a]'
  ffmpeg(
    ...['-f', 'concat', '-safe', '0', '-i', list],
    ...['-f', 's16le', '-ar', `${RATE}`, '-ac', '1', '-i', sound],
    ...['-filter_complex', room, '-map', '0:v', '-map', '[a]'],
    ...['-c:v', 'libx264', '-preset', 'veryslow', '-crf', '27', '-tune', 'animation', '-g', '64'],
    ...['-pix_fmt', 'yuv420p', '-r', `${FPS}`, '-c:a', 'aac', '-b:a', '64k', '-ar', '16000'],
    ...['-map_metadata', '-1', '-movflags', '+faststart', '-shortest', join(out, `${slug}.mp4`)],
  )
}

const folder = mkdtempSync(join(tmpdir(), 'quillmoor-clips-'))
/**
 * Chromium won't start as root with its sandbox, and Windows has no getuid. The viewport must
 * match the size of the body in STYLE.
 */
const browser = await puppeteer.launch({
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
  args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  defaultViewport: { width: 1280, height: 720 },
})
try {
  mkdirSync(out, { recursive: true })
  const page = await browser.newPage()
  const sessions = []
  for (const interview of interviews) {
    const spoken = speak(interview, folder)
    await film(page, interview, spoken, folder)
    sessions.push({ slug: interview.slug, segments: spoken.segments })
    console.log(`${interview.slug}: ${spoken.segments.at(-1).end} s`)
  }
  // Written after the last clip, so a run that fails earlier leaves the former list as it was.
  writeFileSync(join(out, 'sessions.json'), `${JSON.stringify(sessions, null, 2)}\n`)
} finally {
  await browser.close()
  rmSync(folder, { recursive: true, force: true })
}
