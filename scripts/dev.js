/*
 * Runs the app from its build, with its page served by Vite, and starts it again when the main
 * process is rebuilt. The page server has to listen first, since the app is given its port. The
 * first good build starts the app; later ones kill it, and its exit handler starts the next. An
 * exit that no rebuild asked for ends this script with the same code.
 */
import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { setUp } from './setup.js'

if (!setUp()) process.exit(1)

/**
 * Loaded here rather than at the top, where they would be loaded before setUp() has run.
 */
const { context } = await import('esbuild')
const { createServer } = await import('vite')
const { pageConfig } = await import('./page-config.js')
const { programConfig, toolConfig } = await import('./program-config.js')
const main = fileURLToPath(new URL('../dist/main.js', import.meta.url))

const server = await createServer({ ...pageConfig, server: { host: '127.0.0.1' } })
await server.listen()
const { port } = server.httpServer.address()

let app = null
let restarting = false

function start() {
  app = spawn(process.execPath, [main], {
    env: { ...process.env, QUILLMOOR_PAGE_SERVER: `http://127.0.0.1:${port}/` },
    stdio: 'inherit',
  })
  app.on('exit', (code) => {
    if (!restarting) process.exit(code ?? 0)
    restarting = false
    start()
  })
}

/** The page reloads by itself; a change in the main process needs the app to start again. */
const restartAfterBuild = {
  name: 'restart-after-build',
  setup: ({ onEnd }) =>
    onEnd(({ errors }) => {
      // After a failed build the running app stays. While a restart is pending, another kill isn't
      // needed, as the next start takes the newest build.
      if (errors.length || restarting) return
      if (!app) return start()
      console.log('The main process changed: the app starts again.')
      restarting = true
      app.kill('SIGTERM')
    }),
}

const config = programConfig()
const programs = await context({ ...config, plugins: [...config.plugins, restartAfterBuild] })
const tool = await context(toolConfig())
await Promise.all([programs.watch(), tool.watch()])
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => app?.kill('SIGTERM'))
