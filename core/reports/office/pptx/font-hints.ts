import { fontMarks, lacksLetters } from '../office-fonts'

/** The writer names the brand's font for all letters and calls each a sans-serif. */
export const withFontHints = (xml: string): string =>
  xml
    .replace(/<a:latin typeface="([^"]+)"[^>]*\/>/g, (_, name: string) => {
      const { panose, pitchFamily } = fontMarks(name)
      return `<a:latin typeface="${name}" panose="${panose}" pitchFamily="${pitchFamily}" charset="0"/>`
    })
    .replace(/<a:(ea|cs) typeface="([^"]+)"[^>]*\/>/g, (font, letters: string, name: string) => {
      const { asian, arabic } = lacksLetters(name)
      return (letters === 'ea' ? asian : arabic) ? '' : font
    })
