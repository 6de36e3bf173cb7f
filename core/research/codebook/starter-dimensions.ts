/*
 * Holds the general tag dimensions for a new Workspace as plain data, which codebookStarter turns
 * into the text of its Codebook file. The ids are fixed, not drawn from newId, because
 * addStarterDimensions compares them with a Workspace's Codebook to see what it lost; an id
 * changed here no longer matches Codebooks written before. Ids must differ across both dimensions,
 * as values are looked up by id alone, while names need to differ only within one: "Pain point"
 * stands in each.
 */
import type { Colour } from '../../records/model/code-colours'
import { ITEM_TYPES } from '../../records/model/general-tag-rules'
import type { DimensionEntry } from './codebook-entries'
import { sharedCodebookText } from './codebook-file'

/**
 * Has no dimension field, unlike the Code that newValue makes: the entry whose list holds the
 * value tells where it belongs.
 */
const value = (id: string, name: string, colour: Colour, definition: string) => ({
  id,
  name,
  definition,
  colour,
})

/** General tags that a new Workspace starts with. */
export const STARTER_DIMENSIONS: readonly (DimensionEntry & { name: string })[] = [
  {
    id: 'dim-sentiment',
    name: 'Sentiment',
    select: 'one',
    appliesTo: [...ITEM_TYPES],
    values: [
      value(
        'code-sentiment-positive',
        'Positive',
        'cat-3',
        'Something works for them, or they like it.',
      ),
      value(
        'code-sentiment-pain-point',
        'Pain point',
        'cat-1',
        'Something gets in their way, costs effort or frustrates them.',
      ),
      value(
        'code-sentiment-neutral',
        'Neutral',
        'cat-6',
        'A fact or behaviour without a clear feeling.',
      ),
      value('code-sentiment-idea', 'Idea', 'cat-4', 'A wish, workaround or suggestion.'),
    ],
  },
  {
    id: 'dim-insight-type',
    name: 'Insight type',
    select: 'one',
    appliesTo: ['findings', 'insights'],
    values: [
      value(
        'code-insight-pain-point',
        'Pain point',
        'cat-1',
        'A problem people have, whatever the product.',
      ),
      value(
        'code-insight-ux-issue',
        'UX issue',
        'cat-2',
        'A problem with how the product works or reads.',
      ),
      value('code-insight-gain', 'Gain', 'cat-3', 'Something people value or would gain.'),
      value(
        'code-insight-general',
        'General',
        'cat-6',
        'Context about people, their work or their world.',
      ),
      value(
        'code-insight-opportunity',
        'Opportunity',
        'cat-4',
        'Something the product could do next.',
      ),
    ],
  },
]

/** `codebook/codebook.yaml` of a new Workspace. */
export const codebookStarter = (): string => sharedCodebookText([], [...STARTER_DIMENSIONS])
