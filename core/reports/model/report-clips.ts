import type { QuotePart, ReportClip, ReportModel } from './report-model'

type Sections = Pick<ReportModel, 'sections'>

/** The quotes that play, in order, those on clip slides too. */
export const clipQuotes = ({ sections }: Sections): QuotePart[] =>
  sections
    .flat()
    .flatMap((part) => (part.kind === 'quote' ? [part] : part.kind === 'clip' ? [part.quote] : []))
    .filter(({ clip }) => clip !== undefined)

/** Each clip once, however often it is quoted. */
export const reportClips = (model: Sections): ReportClip[] => [
  ...new Map(clipQuotes(model).map(({ clip }) => [clip!.n, clip!])).values(),
]
