import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

/** Markdown and R files are imported as their text, as the build does. */
const filesAsText = {
  name: 'files-as-text',
  transform: (text: string, id: string) =>
    /\.(?:md|R)$/.test(id) ? `export default ${JSON.stringify(text)}` : null,
}

const cores = availableParallelism()

/** How long a state is waited for; a busy machine takes its time. */
const poll = { timeout: 10_000 }

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [filesAsText],
        test: {
          name: 'unit',
          globalSetup: 'test/shared-folder.ts',
          include: ['{core,cli,app,ui,test}/**/*.test.ts'],
          // Loading the program anew for each file took a third of the time.
          isolate: false,
          // Most tests wait for files and for git half of their time.
          maxWorkers: Math.ceil(cores * 1.5),
          testTimeout: 60_000,
          expect: { poll },
        },
      },
      {
        test: {
          name: 'window',
          globalSetup: 'e2e/build-first.js',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: cores,
          expect: { poll },
        },
      },
    ],
  },
})
