/*
 * Renders a fixed, made-up report in a given brand, as two HTML strings. One model is filled with
 * the brand's look and logo, then drawn once as a deck and once as a document, so the two differ
 * in form and not in content.
 */
import { today } from '../../base/time'
import type { Workspace } from '../../kernel/model/workspace'
import { resolveBrand } from '../../records/brands/brand-files'
import { reportHtml } from '../html/report-html'
import type { ReportModel } from '../model/report-model'

/** The same Finding as a slide and as a sheet of paper, to see a brand by. */
export async function brandSample(
  workspace: Workspace,
  id: string,
): Promise<{ deck: string; document: string }> {
  const { brand: look, logo } = await resolveBrand(workspace, id)
  // The figures must agree when edited: `who` lists five sessions to match `5/8`, `of` equals
  // `sessions`, and the quote is from S03, one of the five.
  const deck: ReportModel = {
    title: 'What stops people finishing checkout',
    subtitle: 'Eight interviews with first-time buyers',
    form: 'deck',
    date: today(),
    brand: id,
    language: 'en',
    study: 'Checkout study',
    sessions: 8,
    sections: [
      [
        { kind: 'text', markdown: '## Most people stop at the delivery step' },
        {
          kind: 'finding',
          headline: 'Delivery costs shown only at the end make people leave',
          count: '5/8 sessions',
          n: 5,
          of: 8,
          who: ['S01', 'S03', 'S04', 'S06', 'S08'],
          exceptions: ['S02'],
          support: [],
          severity: null,
        },
        {
          kind: 'quote',
          quote: 'I only saw the shipping fee on the very last page, so I closed the tab.',
          text: '',
          who: 'S03',
          at: '12:21',
          note: 'note-sample',
        },
      ],
    ],
    leftOut: new Map(),
    problems: [],
    warnings: [],
    questionsLeftOut: [],
    look,
    logo,
  }
  // The spread copies the model, so the deck's own `form` stays as it is.
  return {
    deck: reportHtml(deck),
    document: reportHtml({ ...deck, form: 'document' }, undefined, { sheet: true }),
  }
}
