import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'
import { PATIENCE_MS } from './test/patience.ts'

/** Markdown and R files are imported as their text, as the build does. */
const filesAsText = {
  name: 'files-as-text',
  transform: (text: string, id: string) =>
    /\.(?:md|R)$/.test(id) ? `export default ${JSON.stringify(text)}` : null,
}

const cores = availableParallelism()

const limits = {
  testTimeout: 600_000,
  hookTimeout: 600_000,
  expect: { poll: { timeout: PATIENCE_MS } },
}

/** Large files start first. These are small and take long, as each editor passes through them. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files)
    const isLong = ({ moduleId }: TestSpecification) => moduleId.includes('/editors-beside-')
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        plugins: [filesAsText],
        test: {
          name: 'unit',
          globalSetup: ['test/shared-folder.ts', 'test/quiet-git.ts'],
          include: ['{core,cli,app,ui,test}/**/*.test.ts'],
          // Loading the program anew for each file took a third of the time.
          isolate: false,
          // Most tests wait for files and for git half of their time.
          maxWorkers: Math.ceil(cores * 1.5),
          ...limits,
        },
      },
      {
        test: {
          name: 'window',
          globalSetup: ['e2e/build-first.js', 'test/quiet-git.ts'],
          include: ['e2e/**/*.test.ts'],
          maxWorkers: cores,
          ...limits,
        },
      },
    ],
  },
})
