import { type Handlers, notYet } from './handler'

export const mediaHandlers: Handlers<'media'> = {
  'media:pick': notYet('Importing files'),
  'media:pickMany': notYet('Importing files'),
  'media:openRecording': notYet('Opening recordings in another app'),
  'media:openRecordingLink': notYet('Opening a transcript’s link'),
}
