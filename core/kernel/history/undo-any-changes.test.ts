/*
 * Puts a temporary workspace through pseudo-random writes, renames and removals, then takes the
 * entries back from the last to the first. Each step holds an entry's id and the content from just
 * before it: undoing must bring that back, undoing the undoing must restore what came after, and a
 * third undo returns to the start. The order matters, since a step's expected content holds once
 * the later steps are gone. Seeds are fixed, so a failing run can be repeated.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { filesBelow } from '../file-tree'

const FILES = { 's/a/x.md': 'x', 's/a/y.md': 'y', 's/b/x.md': 'x, too', 'top.md': 't' }

/** The same numbers for the same seed. */
function numbers(seed: number) {
  let state = seed * 7919
  return (below: number) => {
    // The product can pass 2 ** 53, where doubles round, but it rounds alike in each run. The
    // remainder is below 2 ** 31, so `below(3)` gives 0, 1 or 2.
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return Math.floor((state / 2 ** 31) * below)
  }
}

test('whatever was changed can be taken back step by step, and the undoing too', async () => {
  const { workspace, root, read } = await temporaryWorkspace()
  const { history } = workspace
  const paths = async () => (await filesBelow(root)).filter((path) => !path.startsWith('.'))
  const content = async () => {
    const files = await paths()
    return Promise.all(files.sort().map(async (path) => `${path}: ${await read(path)}`))
  }
  for (const seed of [1, 4, 15, 22]) {
    const below = numbers(seed)
    const pick = (list: readonly string[]) => list[below(list.length)]!
    const log: string[] = []
    await rm(join(root, 's'), { recursive: true, force: true })
    for (const [path, text] of Object.entries(FILES)) await workspace.writeFile(path, text)

    const change = async () => {
      const file = pick(await paths())
      // `s/a/x.md` gives `s/a`; `top.md` has no slash and stays itself, so a folder action then
      // works on the file.
      const folder = file.replace(/\/[^/]+$/, '')
      const other = pick(['s/a', 's/b', 's/c'])
      const [what, ...rest] = pick([
        `write ${file}`,
        `write ${other}/${pick(['x', 'y', 'z'])}.md`,
        `rename ${file} ${other}/${pick(['x', 'y', 'z'])}.md`,
        `rename ${folder} ${other}`,
        `remove ${file}`,
        `remove ${folder}`,
      ]).split(' ') as [string, string, string]
      log.push(`${what} ${rest.join(' ')}`)
      const work =
        what === 'write'
          ? workspace.writeFile(rest[0], `text ${log.length}`)
          : what === 'rename'
            ? workspace.rename(rest[0], rest[1])
            : workspace.remove(rest[0])
      await work.catch(() => undefined) // the name may be taken
    }
    const steps: { id: string; before: string[] }[] = []
    for (let actions = 6; actions > 0 && (await paths()).length > 0; actions--) {
      const before = await content()
      await history.within('Change', async () => {
        steps.push({ id: history.currentId()!, before })
        for (let changes = 1 + below(3); changes > 0 && (await paths()).length > 0; changes--)
          await change()
      })
    }
    for (const { id, before } of steps.reverse()) {
      // An action that recorded nothing has no entry to take back.
      if (!(await history.entry(id))) continue
      const after = await content()
      const take = async (entry: string) => {
        const outcome = await workspace.undo(entry)
        // When undo was refused, `outcome` shows the conflicts instead of `true`; seed and log are
        // there for the failure message.
        return { seed, log, outcome: outcome.undone || outcome.conflicts, content: await content() }
      }
      expect(await take(id)).toEqual({ seed, log, outcome: true, content: before })
      const [undoing] = await history.list()
      if (undoing?.undoes !== id) continue
      expect(await take(undoing.id)).toEqual({ seed, log, outcome: true, content: after })
      const [again] = await history.list()
      expect(await take(again!.id)).toEqual({ seed, log, outcome: true, content: before })
    }
  }
})
