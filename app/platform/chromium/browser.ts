import { spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { Connection, type Session } from './connection'

export interface BrowserOptions {
  program: string
  /** Where it keeps the page's preferences. */
  profile: string
  headless: boolean
  /** Opened in a window without the browser's own bars; no window when absent. */
  firstPage?: string
  size?: { width: number; height: number }
  /** Lets a test drive the window as well; otherwise no port is open. */
  debuggingPort?: string
  /** A development server that pages may reach. */
  reachable?: string
}

export interface Browser extends Session {
  page(sessionId: string): Session
  close(): Promise<void>
  closed: Promise<void>
  /** It ended on its own, and not well. */
  hasCrashed(): boolean
}

const flags = (options: BrowserOptions): string[] => [
  `--user-data-dir=${options.profile}`,
  '--remote-debugging-pipe',
  // Paused requests can't see web sockets: no name resolves, so they get nowhere either.
  `--host-resolver-rules=MAP * ~NOTFOUND${options.reachable ? `, EXCLUDE ${options.reachable}` : ''}`,
  // Nor do they see calls between browsers, which need no name.
  '--webrtc-ip-handling-policy=disable_non_proxied_udp',
  // Keeps the warning about unusual flags from covering the top of the window.
  '--test-type',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-extensions',
  '--disable-search-engine-choice-screen',
  '--disable-sync',
  '--disable-features=Translate,MediaRouter,OptimizationHints,GlobalMediaControls,HardwareMediaKeyHandling',
  '--metrics-recording-only',
  '--password-store=basic',
  '--use-mock-keychain',
  '--autoplay-policy=no-user-gesture-required',
  '--class=quillmoor',
  // The browser's sandbox refuses to run as root.
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  // What it prints names this as the program that made it.
  ...(options.headless
    ? ['--headless=new', '--user-agent=Quillmoor']
    : ['--ozone-platform-hint=auto']),
  ...(options.debuggingPort ? [`--remote-debugging-port=${options.debuggingPort}`] : []),
  ...(options.size ? [`--window-size=${options.size.width},${options.size.height}`] : []),
  ...(options.firstPage ? [`--app=${options.firstPage}`] : ['--no-startup-window']),
]

export function startBrowser(options: BrowserOptions): Browser {
  const child = spawn(options.program, flags(options), {
    // A group of its own: Ctrl-C in the terminal ends the app, which then closes the window.
    detached: true,
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
  })
  let crashed = false
  const closed = new Promise<void>((resolve) => {
    child.on('exit', (code) => {
      crashed = code !== 0
      resolve()
    })
    child.on('error', () => resolve())
  })
  const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable)
  const session = connection.session()
  return {
    ...session,
    page: (sessionId) => connection.session(sessionId),
    closed,
    hasCrashed: () => crashed,
    async close() {
      const timer = setTimeout(() => child.kill('SIGKILL'), 3000)
      await session.send('Browser.close').catch(() => child.kill())
      await closed
      clearTimeout(timer)
    },
  }
}
