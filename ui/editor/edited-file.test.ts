/*
 * Runs `EditedFile` against a made-up disk, editor and store for unsaved text, held in plain
 * objects that a test can read and change. `edit` wires them together, opens the file and returns
 * the handles: `type` changes the editor, `outside` changes the disk and tells of it, `pass` lets
 * time go by. Time is faked and moves only when a test advances it, so the delays decide which
 * answers and saves have come. The tests cover when typing is written, how it joins what others
 * write, and what becomes of it after a failure, a removal or a move.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EditedFile, type FileState, type Unsaved } from './edited-file'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A file on disk, slow to answer, with an editor on it; `begun` is typed before the file is read. */
async function edit(text: string | null, left?: Unsaved, begun?: string, path = 'notes/a.md') {
  const offered: string[] = []
  // `text` is null while there is no file. Any words in `refuse` make writes fail with them.
  // `saves` lists what was written, each with the entry it went into.
  const disk = {
    text,
    path,
    saves: [] as string[],
    refuse: '',
    wasTakenBack: false,
    wasEdited: false,
  }
  // `work` runs when the 20 ms are over, not at the call, so it meets the disk as it is by then.
  // An error thrown inside a timer wouldn't reject the promise by itself, hence the `try`.
  const answer = <T>(work: () => T) =>
    new Promise<T>((resolve, reject) =>
      setTimeout(() => {
        try {
          resolve(work())
        } catch (problem) {
          reject(problem)
        }
      }, 20),
    )
  const files = {
    readFile: () =>
      answer(() => {
        if (disk.text === null) throw new Error('No such file')
        return disk.text
      }),
    editFile: (path: string, written: string, stretch: string | null, over?: string) =>
      answer(() => {
        disk.path = path
        // `over` is the text that the writer believes is there. Another text on disk refuses the
        // write; a missing file doesn't, so a removed one can be written again.
        if (over !== undefined && disk.text !== null && disk.text !== over)
          throw new Error('It was changed meanwhile.')
        if (disk.refuse) throw new Error(disk.refuse)
        disk.text = written
        disk.saves.push(`${stretch ?? 'new'}: ${written}`)
        // The editor is told of its own saves as of anybody's changes, before the write is
        // answered, and mustn't take them for somebody else's.
        file.noticed([{ path, kind: 'changed', nodeKind: 'file' }])
        // Null begins an entry named after the number of saves so far; a given name is handed
        // back, so the next save can join the same entry.
        return stretch ?? `entry ${disk.saves.length}`
      }),
  }
  const leaveFile = (path: string, typed: string, stretch: string | null) =>
    files.editFile(path, typed, stretch)
  const editor = { text: '', isBack: false }
  const kept = {
    value: left,
    read: () => kept.value,
    keep(value: Unsaved) {
      kept.value = value
    },
    forget() {
      kept.value = undefined
    },
  }
  let state: FileState | undefined
  const file = new EditedFile(
    path,
    {
      ...files,
      leaveFile,
      wasTakenBack: async () => disk.wasTakenBack,
      offer: (words) => void offered.push(words),
      wasEdited: async () => disk.wasEdited,
    },
    {
      read: () => editor.text,
      // Text put in from outside reports a change just as typing does, so `EditedFile` has to tell
      // the two apart.
      replace: (next, isBack = false) => {
        Object.assign(editor, { text: next, isBack })
        file.changed()
      },
    },
    (next) => {
      state = next
    },
    () => kept,
  )
  const type = (next: string) => {
    editor.text = next
    file.changed()
  }
  const outside = (next: string | null) => {
    disk.text = next
    // A folder that goes is told without what was in it.
    file.noticed([
      next === null
        ? { path: 'notes', kind: 'removed', nodeKind: 'dir' }
        : { path: 'notes/a.md', kind: 'changed', nodeKind: 'file' },
    ])
  }
  // The async variant also lets promises settle between timers; without that, a save that waits
  // for a read would never get to its next step.
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
  file.open()
  // The read needs 20 ms, so `begun` is typed before the text is known. The 30 ms after it let the
  // read finish.
  if (begun) type(begun)
  await pass(30)
  return { disk, editor, offered, kept, file, type, outside, pass, state: () => state }
}

test('a stretch of typing is one entry, and leaving begins another', async () => {
  const { disk, file, type, pass } = await edit('')
  type('a')
  await pass(900)
  type('ab')
  await pass(1100)
  type('abc')
  await pass(1100)
  type('ab')
  type('abc')
  await pass(1100)
  type('abcd')
  file.save(true)
  await pass(100)
  type('abcde')
  await pass(1100)
  // `a` is never written alone, because `ab` came after 900 ms and began the wait anew. Going from
  // `abc` to `ab` and back leaves nothing to save. `save(true)` still writes `abcd` into entry 1,
  // but ends it, so `abcde` gets a new one.
  expect(disk.saves).toEqual(['new: ab', 'entry 1: abc', 'entry 1: abcd', 'new: abcde'])
})

// In prose the early words go below the text that was read, with its own line breaks. A YAML file
// that has values already stays as it is and the words are offered beside it; an empty one takes
// them.
test.each([
  ['notes/a.md', '', 'First thoughts', 'First thoughts', []],
  ['notes/a.md', '# Plan\n', 'First\nthoughts', '# Plan\nFirst\nthoughts', []],
  ['notes/a.txt', 'One\r\nTwo', 'Three\nFour', 'One\r\nTwo\r\nThree\r\nFour', []],
  ['a.yaml', 'id: 1\n', 'First', 'id: 1\n', ['First']],
  ['a.yaml', '', 'id: 1', 'id: 1', []],
])('what is typed into %s before %j was read stays', async (path, text, begun, saved, beside) => {
  const { disk, editor, offered, pass } = await edit(text, undefined, begun, path)
  await pass(1100)
  expect([disk.text, editor.text, offered]).toEqual([saved, saved, beside])
})

test('who types without a pause is saved all the same', async () => {
  const { disk, type, pass } = await edit('')
  for (let text = 'a'; text.length <= 12; text += 'a') {
    type(text)
    await pass(500)
  }
  // A letter every 500 ms never leaves the pause that a save waits for. The one save holds ten
  // letters, so its text was taken after the tenth at 4500 ms and before the eleventh at 5000 ms.
  expect(disk.saves).toEqual(['new: aaaaaaaaaa'])
})

test('a change by somebody else shows at once while nothing is unsaved', async () => {
  const { disk, editor, file, outside, pass } = await edit('one')
  outside('two')
  // Leaving at this very moment must not write the old text back.
  file.save(true)
  await pass(3000)
  expect([editor.text, disk.text, disk.saves]).toEqual(['two', 'two', []])
})

test('what others write joins what is being typed; where both changed the same words, both stay until one is chosen', async () => {
  const { disk, editor, kept, file, type, outside, pass, state } = await edit('One. Two.')
  type('One, I think. Two.')
  outside('One. Two. Three.')
  await pass(100)
  expect([editor.text, state()?.questions]).toEqual(['One, I think. Two. Three.', []])
  await pass(1100)
  expect(disk.text).toBe('One, I think. Two. Three.')

  outside('One.\n\nTwo.')
  await pass(100)
  type('Mine.\n\nTwo.')
  outside('Theirs.\n\nTwo. Three.')
  await pass(100)
  expect(editor.text).toBe('Mine.\n\nTwo. Three.')
  expect(state()?.questions).toEqual([{ ours: 'Mine.', theirs: 'Theirs.' }])
  // All else goes on as ever.
  type('Mine, longer.\n\nTwo. Three, mine.')
  await pass(1100)
  type('Mine, longer.\n\nTwo. Three, mine too.')
  outside('Theirs.\n\nTwo. Three, mine.\n\nBelow.')
  await pass(1200)
  // While the question is open, the file keeps their words in the disputed place and the editor
  // keeps ours; everything around it is saved and joined as usual.
  expect(disk.text).toBe('Theirs.\n\nTwo. Three, mine too.\n\nBelow.')
  expect(state()?.questions).toEqual([{ ours: 'Mine, longer.', theirs: 'Theirs.' }])

  // The next editor asks again.
  file.close()
  await pass(100)
  const next = await edit(disk.text, kept.value)
  await next.pass(100)
  expect(next.editor.text).toBe('Mine, longer.\n\nTwo. Three, mine too.\n\nBelow.')
  next.file.answer(next.state()!.questions[0]!, 'both')
  await next.pass(100)
  const both = 'Mine, longer.\n\nTheirs.\n\nTwo. Three, mine too.\n\nBelow.'
  expect([next.editor.text, next.disk.text]).toEqual([both, both])
  expect([next.state()?.questions, next.kept.value]).toEqual([[], undefined])
})

test('a program that read the file before the last saves takes no word out with its old text', async () => {
  const { disk, editor, file, type, outside, pass } = await edit('# Plan\n\nMails')
  for (const text of ['Mails are', 'Mails are late.', 'Mails are late. Nobody reads them.']) {
    type(`# Plan\n\n${text}`)
    await pass(1100)
  }
  // This text goes back to the first save, `Mails are`, and adds a goal. The goal is taken over,
  // while the words typed since then stay.
  outside('# Plan\n\nA goal.\n\nMails are')
  await pass(1200)
  const all = '# Plan\n\nA goal.\n\nMails are late. Nobody reads them.'
  expect([editor.text, disk.text]).toEqual([all, all])
  // One that has read a sentence may take it out.
  type(`${all} Or do they?`)
  await pass(1100)
  outside('# Plan\n\nMails are late. Nobody reads them. Or do they?')
  await pass(1200)
  outside('# Plan\n\nMails are late. Or do they?')
  await pass(1200)
  expect(disk.text).toBe('# Plan\n\nMails are late. Or do they?')
  // So may whoever takes it back once the editor is left.
  type('# Plan')
  file.save(true)
  await pass(100)
  outside('# Plan\n\nMails are late. Or do they?')
  await pass(1200)
  expect([editor.text, disk.text]).toEqual(Array(2).fill('# Plan\n\nMails are late. Or do they?'))
  // Another that began before the last one wrote takes out its words, and none that were typed.
  type('# Plan\n\nMails are late. Or do they? They do.')
  await pass(1100)
  outside('# Plan\n\nMails are late. Or do they? They do.\n\nBelow.')
  await pass(1200)
  outside('# Plan\n\nMails are late. Or do they?\n\nLast.')
  await pass(1200)
  expect(disk.text).toBe('# Plan\n\nMails are late. Or do they? They do.\n\nLast.')
})

test('what somebody writes at the moment of a save is joined, though nobody has told of it yet', async () => {
  const { disk, type, pass, state } = await edit('One. Two.')
  type('One. Two. Mine.')
  // Set directly and not through `outside`, so no notice goes out: the save has to come upon the
  // change by itself.
  disk.text = 'One, theirs. Two.'
  await pass(1200)
  expect([disk.text, state()?.questions, state()?.status]).toEqual([
    'One, theirs. Two. Mine.',
    [],
    'saved',
  ])
})

test.each(['', 'One. T'])(
  'a file that another program writes in pieces isn’t taken for %j',
  async (piece) => {
    const { disk, editor, type, outside, pass } = await edit('One. Two.\n')
    type('One. Two. Mine.\n')
    outside(piece)
    // Taken at its word, `One. T` would delete the rest of the line. 700 ms after the typing no
    // save is due yet, and the editor must still show its own text.
    await pass(700)
    expect(editor.text).toBe('One. Two. Mine.\n')
    outside('One. Two.\n\nTheirs.\n')
    await pass(2000)
    expect(disk.text).toBe('One. Two. Mine.\n\nTheirs.\n')
  },
)

test('IDs that the app gives research questions join what is being typed', async () => {
  const { disk, type, outside, pass, state } = await edit('- Who?\n- Why?\n')
  type('New\n- Who?\n- Why not?\n')
  outside('- Who? <!-- rq-who -->\n- Why? <!-- rq-why -->\n')
  await pass(1200)
  // Both sides changed the second question, but in different places: ` not` goes in before the
  // question mark and the ID behind it, so nothing is asked.
  expect(disk.text).toBe('New\n- Who? <!-- rq-who -->\n- Why not? <!-- rq-why -->\n')
  expect(state()?.questions).toEqual([])
})

test('a failed save is told and tried again; a removed file comes back with the next letter', async () => {
  const { disk, file, type, outside, pass, state } = await edit('one')
  disk.refuse = 'The disk is full'
  type('one!')
  await pass(1100)
  expect(state()).toMatchObject({ status: 'failed', failure: 'The disk is full' })
  expect(file.failure).toBe('The disk is full')
  disk.refuse = ''
  type('one!!')
  await pass(1100)
  expect(disk.text).toBe('one!!')
  outside(null)
  // Far longer than a save waits, which shows that a removal alone doesn't bring the file back.
  await pass(3000)
  expect([disk.text, state()?.deleted]).toEqual([null, true])
  type('one!!?')
  await pass(1100)
  expect([disk.text, state()?.deleted]).toEqual(['one!!?', false])
})

test('the last letters are sent while earlier ones are still being written', async () => {
  const { disk, file, type, pass } = await edit('')
  type('a')
  file.save()
  await pass(5)
  type('ab')
  const done = file.saveAtOnce()
  // The first write ends at 20 ms. One sent at 5 ms ends at 25, within the 30 that have passed by
  // now; one that waited for the first would end only at 40.
  await pass(25)
  await done
  expect(disk.text).toBe('ab')
})

test('a file that can’t be read is never written, and shows once it can be', async () => {
  const { disk, editor, file, type, outside, pass, state } = await edit(null)
  expect(state()?.problem).toBe('No such file')
  type('typed all the same')
  file.save(true)
  await pass(3000)
  expect(disk.saves).toEqual([])
  outside('here again')
  await pass(100)
  expect([editor.text, state()?.problem]).toEqual(['here again\ntyped all the same', null])
})

test('words typed while a folder gets another name go along with the file', async () => {
  const { disk, file, type, outside } = await edit('One')
  type('One two')
  // The removal is told before the new name, so the unsaved words have to outlast a file that
  // seems deleted.
  outside(null)
  file.movedTo('drafts/a.md')
  file.close()
  await vi.advanceTimersByTimeAsync(100)
  expect([disk.path, disk.text]).toEqual(['drafts/a.md', 'One two'])
})

test('what can’t be saved when the editor goes is handed on to the next one', async () => {
  const { disk, file, kept, type, pass } = await edit('One')
  disk.refuse = 'The disk is full'
  type('One two')
  file.close()
  await pass(100)
  expect(file.failure).toBe('The disk is full')

  const next = await edit('One. By the agent.', kept.value)
  await next.pass(1100)
  // Both added something right behind `One`; the typed word comes first and the agent's sentence
  // follows it.
  expect(next.disk.text).toBe('One two. By the agent.')
})

test('what was typed while the folder was away is saved once that is back', async () => {
  const { disk, type, outside, pass, state } = await edit('One')
  disk.refuse = "The Workspace isn't there"
  type('One, typed')
  await pass(1100)
  expect(state()?.status).toBe('failed')
  disk.refuse = ''
  // The text is the same as before, so the notice alone has to set off the new attempt: 100 ms are
  // too short for the usual wait.
  outside('One')
  await pass(100)
  expect([disk.text, state()?.status]).toEqual(['One, typed', 'saved'])
})

test('what somebody takes back while it can still be typed on stays so', async () => {
  const { disk, editor, type, outside, pass } = await edit('One')
  type('One two')
  await pass(1100)
  // Without this, the return to `One` would look like a program writing its old text, and `two`
  // would be kept.
  disk.wasTakenBack = true
  outside('One')
  await pass(3000)
  expect([editor.text, disk.text]).toEqual(['One', 'One'])
  outside('One two')
  await pass(3000)
  expect([editor.text, disk.text, editor.isBack]).toEqual(['One two', 'One two', true])
})

test('an agent corrects what was just typed', async () => {
  const { disk, editor, type, outside, pass } = await edit('One')
  type('One too')
  await pass(1100)
  disk.wasEdited = true
  outside('One')
  await pass(3000)
  expect([editor.text, disk.text]).toEqual(['One', 'One'])
})

test('a file that is removed while words are asked about comes back with the next letter', async () => {
  const { disk, file, type, outside, pass } = await edit('One two')
  type('One mine')
  outside('One theirs')
  await pass(1200)
  outside(null)
  // Whoever only leaves it wants no file.
  file.save(true)
  await pass(3000)
  expect(disk.text).toBe(null)
  type('One mine too')
  await pass(1200)
  // The words in question are still theirs in the file, so it comes back with those, and what was
  // typed waits for the answer.
  expect(disk.text).toBe('One theirs')
})
