import { type Handlers, notYet } from './handler'

export const exportHandlers: Handlers<'report' | 'analysis' | 'synthesis'> = {
  'report:save': notYet('Exporting reports'),
  'analysis:saveOutput': notYet('Saving outputs'),
  'synthesis:save': notYet('Exporting the synthesis'),
  'synthesis:copy': notYet('Copying the synthesis'),
}
