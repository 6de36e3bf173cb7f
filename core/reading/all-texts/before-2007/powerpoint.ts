import type { FoundTexts } from '../found-texts'

const WIDE = 0xfa0
const NARROW = 0xfa8
/** Names and comments; those of fonts are records of another kind. */
const NAME = 0xfba
/** Their parts are records. */
const CONTAINER = 0xf

const PLACES: Record<number, string> = {
  1006: 'on the slides',
  1008: 'in the speaker notes',
  1016: 'on the slide master',
  12000: 'in the comments',
}

/** The texts of a presentation from before 2007. */
export function addOldPowerPoint(found: FoundTexts, slides: Buffer, place = 'on the slides'): void {
  for (let at = 0; at + 8 <= slides.length; ) {
    const type = slides.readUInt16LE(at + 2)
    const end = at + 8 + slides.readUInt32LE(at + 4)
    const data = slides.subarray(at + 8, end)
    if ((slides[at]! & 0xf) === CONTAINER) addOldPowerPoint(found, data, PLACES[type] ?? place)
    else if (type === WIDE || type === NAME) found.add(place, data.toString('utf16le'))
    else if (type === NARROW) found.add(place, data.toString('latin1'))
    at = end
  }
}
