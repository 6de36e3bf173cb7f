/** Which part of a formula's element stands above the line. */
const RAISED_PART: Record<string, number> = { msup: 2, msubsup: 3 }

interface Part {
  name: string
  parts: number
  isRaised: boolean
}

/**
 * Formulas are drawn in two dimensions, which a line of text hasn't: without a sign for them, 10⁶ would be 106
 * and a half 12.
 */
export class HtmlMath {
  private readonly open: Part[] = []

  get isRaised(): boolean {
    return this.open.at(-1)?.isRaised ?? false
  }

  /** Takes each tag of the page; gives the sign to write for it. */
  tag(name: string, isStart: boolean, attributes: string): string {
    const around = this.open.at(-1)
    if (!around && name !== 'math') return ''
    if (!isStart) {
      if (around!.name === name) this.open.pop()
      else if (name === 'math') this.open.length = 0
      return ''
    }
    const part = (around?.parts ?? 0) + 1
    if (around) around.parts = part
    const isRaised = around?.isRaised || (around && RAISED_PART[around.name] === part) || false
    if (!attributes.endsWith('/')) this.open.push({ name, parts: 0, isRaised })
    if (around?.name === 'mfrac' && part === 2) return '/'
    return name === 'msqrt' ? '√' : ''
  }
}
