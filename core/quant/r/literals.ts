/**
 * A value as R source text. Names, labels and paths reach R only through here,
 * so none of them is ever read as code. Keys are the app's own field names.
 */
export function rValue(value: unknown): string {
  if (value === null || value === undefined) return 'NULL'
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE'
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : 'NA'
  if (typeof value === 'string') return rString(value)
  if (Array.isArray(value)) {
    if (value.length === 0) return 'character(0)'
    const isTexts = value.every((item) => typeof item === 'string')
    return `${isTexts ? 'c' : 'list'}(${value.map(rValue).join(', ')})`
  }
  const members = Object.entries(value).map(([key, member]) => `\`${key}\` = ${rValue(member)}`)
  return `list(${members.join(', ')})`
}

const ESCAPES: Record<string, string> = {
  '\\': '\\\\',
  '"': '\\"',
  '\n': '\\n',
  '\r': '\\r',
  '\t': '\\t',
}

function rString(text: string): string {
  const signs = Array.from(text, (sign) => {
    if (ESCAPES[sign]) return ESCAPES[sign]
    const code = sign.codePointAt(0)!
    if (code < 32) return ''
    if (code <= 126) return sign
    // Half a sign, as a cut text may end with, is nothing that R reads.
    return `\\U{${code >= 0xd800 && code <= 0xdfff ? 'fffd' : code.toString(16)}}`
  })
  return `"${signs.join('')}"`
}
