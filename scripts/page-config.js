import { isBuiltin } from 'node:module'
import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { systemWordsInPage } from './system-words.js'

const path = (relative) => fileURLToPath(new URL(relative, import.meta.url))

/** A Node import in the page would only fail in the researcher's window: it fails the build instead. */
const withoutNode = {
  name: 'without-node',
  enforce: 'pre',
  resolveId(source, importer) {
    if (isBuiltin(source)) this.error(`The page can't import ${source} (${importer})`)
  },
}

/** How Vite builds and serves the page. */
export const pageConfig = {
  configFile: false,
  root: path('../ui'),
  cacheDir: path('../node_modules/.vite'),
  plugins: [withoutNode, systemWordsInPage, react()],
  build: {
    outDir: path('../dist/page'),
    emptyOutDir: false,
    target: 'chrome120',
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 4000,
    assetsInlineLimit: 0,
  },
}
