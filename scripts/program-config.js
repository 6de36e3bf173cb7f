import { readdirSync } from 'node:fs'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'
import { systemWords } from './system-words.js'

const root = fileURLToPath(new URL('..', import.meta.url))

/**
 * Programs of their own, each built to `dist/<name>.js`: the app, the tool's commands, and every
 * `…-worker.ts` and `…-engine.ts`, which run beside the app so that the window never waits.
 */
function entryPoints() {
  const files = ['app', 'core'].flatMap((folder) =>
    readdirSync(`${root}${folder}`, { recursive: true }).map((file) => `${folder}/${file}`),
  )
  const beside = files.filter((file) => /-(worker|engine)\.ts$/.test(file))
  return {
    main: 'app/main.ts',
    'run-command': 'cli/run-command.ts',
    ...Object.fromEntries(beside.map((file) => [basename(file, '.ts'), file])),
  }
}

/** How esbuild builds what runs on Node. */
export const programConfig = () => ({
  absWorkingDir: root,
  entryPoints: entryPoints(),
  outdir: 'dist',
  bundle: true,
  platform: 'node',
  target: 'node20',
  format: 'esm',
  // What a command doesn't need stays in a chunk that it never loads.
  splitting: true,
  chunkNames: 'chunks/[name]-[hash]',
  // Error classes are told apart by their names.
  keepNames: true,
  sourcemap: 'linked',
  loader: { '.md': 'text', '.R': 'text' },
  // These find their binaries and workers beside their own files.
  external: [
    '@fugood/*',
    '@lydell/node-pty',
    '@photostructure/sqlite',
    '@resvg/resvg-js',
    'pdfjs-dist',
    'sherpa-onnx-node',
    'trash',
  ],
  banner: {
    js: "import { createRequire as createRequireHere } from 'node:module'; const require = createRequireHere(import.meta.url);",
  },
  plugins: [systemWords],
  logLevel: 'warning',
})

/**
 * The tool is one file that starts at once; all but the agents' hooks is loaded by name. Node
 * starts this older kind of module in a fifth less time.
 */
export const toolConfig = () => {
  const { splitting, chunkNames, banner, ...config } = programConfig()
  return {
    ...config,
    entryPoints: { tool: 'cli/tool.ts' },
    format: 'cjs',
    outExtension: { '.js': '.cjs' },
    external: [...config.external, './run-command.js'],
  }
}
