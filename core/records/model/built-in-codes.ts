import type { Code, Dimension } from './records'

const taskCode = (id: string, name: string, definition: string): Code => ({
  id,
  name,
  definition,
  colour: 'cat-6',
  parent: null,
  study: null,
  reserved: true,
})

/** Always there and in no file: they mark usability tasks. */
export const TASK_CODES: readonly Code[] = [
  taskCode(
    'code-task-start',
    'Task start',
    'The moment the person starts a usability task. Scope it to the task on the Note.',
  ),
  taskCode(
    'code-task-end',
    'Task end',
    'The moment the person finishes or abandons a usability task.',
  ),
  taskCode('code-task-success', 'Task success', 'The person completed the task.'),
  taskCode(
    'code-task-fail',
    'Task fail',
    'The person did not complete the task, or completed it wrongly.',
  ),
]

/** A quoted Note that carries it plays as a clip wherever a report quotes it. */
export const CLIP_TAG = 'code-clip'

/** The built-in general tag dimension; in no file either. */
export const HIGHLIGHTS: Dimension = {
  id: 'dim-highlights',
  name: 'Highlights',
  definition:
    'Built in. Clip shows a Note’s quote as a video or audio clip wherever a report quotes it.',
  select: 'many',
  appliesTo: ['notes'],
  values: [
    {
      id: CLIP_TAG,
      name: 'Clip',
      definition:
        'A quote from a recording worth seeing or hearing: a report plays it from its start to its end, with a second either side.',
      colour: 'cat-5',
      parent: null,
      study: null,
      dimension: 'dim-highlights',
      builtIn: true,
    },
  ],
  builtIn: true,
}

/** All general tags, in the order lists show them: Highlights come last. */
export const withHighlights = (own: readonly Dimension[]): Dimension[] => [...own, HIGHLIGHTS]
