import brand from './helper/brand.R'
import data from './helper/data.R'
import outputs from './helper/outputs.R'
import run from './helper/run.R'
import session from './helper/session.R'

/** What scripts call, as R reads it. */
export const R_HELPER = [outputs, data, brand, run, session].join('\n')
