/** As `embeddedFontFaces` writes them. */
const RULE =
  /@font-face \{ font-family: "([^"]+)"; font-weight: (\w+); font-style: (\w+);[^}]*\}\s*/g

/**
 * A chart without the fonts that none of its texts is in. R gives every chart all of the brand's,
 * and a report would load them anew for each.
 */
export function withUsedFonts(svg: string): string {
  const used = new Set(
    Array.from(svg.matchAll(/<text [^>]*?style='([^']*)'/g), ([, style = '']) =>
      face(
        /font-family: "?([^";]+)/.exec(style)?.[1],
        /font-weight: (\w+)/.exec(style)?.[1],
        /font-style: (\w+)/.exec(style)?.[1],
      ),
    ),
  )
  if (used.size === 0) return svg
  return svg.replace(RULE, (rule, family: string, weight: string, style: string) =>
    used.has(face(family, weight, style)) ? rule : '',
  )
}

const face = (family = '', weight = 'normal', style = 'normal'): string =>
  `${family} ${/^(400|normal)$/.test(weight) ? 'plain' : 'bold'} ${style}`
