import { decode } from '../../base/character-references'
import { propertyValue, type WordTag } from '../word-xml'

interface Part {
  name: string
  /** Those within it so far that hold text. */
  parts: number
  isRaised: boolean
  /** The signs that its properties name. */
  signs: Record<string, string | undefined>
}

/**
 * The signs of a formula that Word draws and doesn't write: without its brackets, 2(a+b) would be 2a+b. It
 * also names what stands above the line.
 */
export class WordMath {
  private readonly open: Part[] = []

  get isRaised(): boolean {
    return this.open.at(-1)?.isRaised ?? false
  }

  get isOpen(): boolean {
    return this.open.length > 0
  }

  /** Takes each tag of the formula, itself first; gives the sign to write for it. */
  tag(tag: WordTag): string {
    const { kind, name } = tag
    if (kind === 'close') return this.end(name)
    const around = this.open.at(-1)
    const sign = around ? this.before(name, around) : ''
    // They stand in the element's properties.
    const owner = this.open.at(-2)
    if (owner && /chr$/i.test(name)) owner.signs[name] = decode(propertyValue(tag))
    const isRaised = around?.isRaised || (name === 'sup' && around?.name !== 'nary')
    if (kind === 'open') this.open.push({ name, parts: 0, isRaised, signs: {} })
    return sign
  }

  private before(name: string, around: Part): string {
    if (name === 'rad') return '√'
    if (name === 'den') return '/'
    if (name.endsWith('Pr')) return ''
    const isFirst = around.parts++ === 0
    if (around.name === 'nary') return isFirst ? (around.signs.chr ?? '∫') : ''
    if (around.name !== 'd') return ''
    return isFirst ? (around.signs.begChr ?? '(') : (around.signs.sepChr ?? '|')
  }

  private end(name: string): string {
    const part = this.open.at(-1)
    if (part?.name !== name) return ''
    this.open.pop()
    if (name === 'd') return part.signs.endChr ?? ')'
    // A mean's x̅: such signs stand on the letter before them.
    if (name === 'acc') return part.signs.chr ?? '\u0302'
    return name === 'bar' ? '\u0305' : ''
  }
}
