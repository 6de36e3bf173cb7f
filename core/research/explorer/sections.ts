/*
 * Declares the research sections of the Explorer, each with the function that lists its rows.
 * Their place follows from the order number and not from the array: Insights, with 10, stand above
 * Studies, with 12.
 */
import type { ExplorerSectionSpec } from '../../kernel/model/module'
import { brandItems } from './brand-items'
import { codebookItems } from './codebook-items'
import { insightItems } from './insight-items'
import { studyItems } from './study-items'

export const researchSections: ExplorerSectionSpec[] = [
  {
    id: 'research.studies',
    label: 'Studies',
    order: 12,
    pane: 'studies',
    empty: 'No studies yet.',
    items: studyItems,
  },
  {
    id: 'research.insights',
    label: 'Insights',
    order: 10,
    pane: 'insights',
    items: insightItems,
  },
  {
    id: 'research.codebook',
    label: 'Codebook',
    order: 30,
    empty: 'No codes yet.',
    items: codebookItems,
  },
  {
    id: 'research.brands',
    label: 'Report brands',
    order: 35,
    empty: 'No brand presets.',
    items: brandItems,
  },
]
