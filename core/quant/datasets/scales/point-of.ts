/** `Satisfait(e)` and `satisfaite` are one point, `Teils, teils` has a comma of its own. */
export const pointOf = (answer: string): string =>
  answer
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}|,|\([aeo]\)|[·/][aeo]\b/gu, '')
    .replace(/[’‘]/g, "'")
    .replace(/[–—]/g, '-')
    .replace(/(fait|tant|llent|mauvais|content)e\b/g, '$1')
    .replace(/\b(bon|moyen)ne\b/g, '$1')
