import { createRequire } from 'node:module'

/** The parts of the renderer that are used here. */
interface Renderer {
  renderAsync(svg: string, options: object): Promise<{ asPng(): Uint8Array }>
}

/** Of the longer side, in pixels: sharp across a slide. */
const LENGTH = 1600
/** For letters in a font that isn't there. */
const FONT = process.platform === 'darwin' ? 'Arial' : 'Liberation Sans'

/** The picture as PNG, drawn without a browser; null when it can't be. */
export async function drawSvg(
  svg: string,
  { width, height }: { width: number; height: number },
): Promise<Uint8Array | null> {
  const options = {
    fitTo: { mode: width < height ? 'height' : 'width', value: LENGTH },
    // Looking through all fonts takes longer than the rest.
    font: { loadSystemFonts: svg.includes('<text'), defaultFontFamily: FONT },
  }
  try {
    const renderer = createRequire(import.meta.url)('@resvg/resvg-js') as Renderer
    return (await renderer.renderAsync(selfContained(svg), options)).asPng()
  } catch {
    return null
  }
}

/** The renderer would put in any picture on this machine that a shared file names. */
const selfContained = (svg: string): string =>
  svg.replace(/(\bhref\s*=\s*)(["'])(?!#|data:).*?\2/gs, '$1$2$2')
