import bars from './helper/bars.R'
import brand from './helper/brand.R'
import chartText from './helper/chart-text.R'
import data from './helper/data.R'
import dates from './helper/dates.R'
import editors from './helper/editors.R'
import fit from './helper/fit.R'
import labels from './helper/labels.R'
import legend from './helper/legend.R'
import manifest from './helper/manifest.R'
import outputs from './helper/outputs.R'
import pictures from './helper/pictures.R'
import run from './helper/run.R'
import session from './helper/session.R'

/** What scripts call, as R reads it. */
export const R_HELPER = [
  outputs,
  pictures,
  manifest,
  data,
  dates,
  brand,
  editors,
  fit,
  labels,
  legend,
  bars,
  chartText,
  run,
  session,
].join('\n')
