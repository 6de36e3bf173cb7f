#!/usr/bin/env node
/*
 * Stands in for the terminal agents, which can't be had in a test. It shows a prompt, keeps what
 * it is sent in `~/agent.log`, and calls the hooks of its settings like the real ones. A request
 * with `write <file> <text>` writes that file; one with `work` keeps it busy until Ctrl+C, one with
 * `work until <file>` until that is there.
 */
import { execFileSync } from 'node:child_process'
import { appendFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

const name = basename(process.argv[1])
// Some agents are listed by their own name, others by their interpreter's.
if (name === 'claude') process.title = name

const SETTINGS = {
  claude: '.claude/settings.json',
  codex: '.codex/hooks.json',
  gemini: '.gemini/settings.json',
}
const MOMENTS =
  name === 'gemini'
    ? { prompt: 'BeforeAgent', stop: 'AfterAgent' }
    : { prompt: 'UserPromptSubmit', before: 'PreToolUse', after: 'PostToolUse', stop: 'Stop' }

const log = (entry) =>
  appendFileSync(join(homedir(), 'agent.log'), `${JSON.stringify({ agent: name, ...entry })}\n`)
const say = (text) => process.stdout.write(text)
const prompt = () => say('\r\n> ')

function hook(moment, about) {
  const event = MOMENTS[moment]
  let hooks = {}
  try {
    hooks = JSON.parse(readFileSync(SETTINGS[name], 'utf8')).hooks
  } catch {
    // A folder that isn't set up has none.
  }
  const input = JSON.stringify({
    session_id: `session-${process.pid}`,
    cwd: process.cwd(),
    hook_event_name: event,
    ...about,
  })
  for (const { hooks: commands } of hooks[event] ?? [])
    for (const { command } of commands) {
      try {
        const said = execFileSync('sh', ['-c', command], { input, encoding: 'utf8', stdio: 'pipe' })
        log({ hook: command, said })
      } catch (problem) {
        log({ hook: command, failed: problem.stderr })
      }
    }
}

let interrupted = false
let working = false

async function answer(request) {
  working = true
  interrupted = false
  log({ request })
  hook('prompt', { prompt: request })
  const [, file, text] = /write (\S+) (.*)/.exec(request) ?? []
  if (file) {
    const tool = { tool_name: 'Write', tool_input: { file_path: resolve(file) } }
    hook('before', tool)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, `${text}\n`)
    hook('after', tool)
    say(`\r\n• Wrote ${file}`)
  }
  const [works, end] = /\bwork\b(?: until (\S+))?/.exec(request) ?? []
  for (let step = 1; works && !interrupted && !(end && existsSync(end)); step++) {
    say(`\r\n• Step ${step}`)
    await wait(200)
  }
  if (interrupted) say('\r\n  Interrupted by you')
  else hook('stop')
  log({ ended: interrupted ? 'interrupted' : 'done' })
  working = false
  prompt()
}

log({ started: process.argv.slice(2), folder: process.cwd() })
process.stdin.setRawMode?.(true)
process.stdin.setEncoding('utf8')
say(`${name}, a stand-in for the real agent`)
prompt()

let typed = ''
process.stdin.on('data', (piece) => {
  for (const character of piece) {
    if (character === '\x03') {
      if (!working) process.exit(130)
      interrupted = true
    } else if (character === '\x04') process.exit(0)
    else if (character === '\r') {
      const request = typed
      typed = ''
      if (request === '/exit') process.exit(0)
      void answer(request)
    } else {
      typed += character
      say(character)
    }
  }
})
