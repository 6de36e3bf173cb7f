/** Every text of at most so many of these signs, the shortest first: functions on people's words are held against them. */
export function shortTexts(signs: readonly string[], most: number): string[] {
  const texts = ['']
  for (let length = 0, from = 0; length < most; length++) {
    const shorter = texts.slice(from)
    from = texts.length
    for (const text of shorter) for (const sign of signs) texts.push(text + sign)
  }
  return texts
}
