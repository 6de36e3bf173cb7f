interface Element {
  textContent: string | null
  querySelector(selector: string): Element | null
  getAttribute(name: string): string | null
}

interface Page {
  document: {
    querySelectorAll(selector: string): Iterable<Element>
    getElementById(id: string): Element | null
  }
}

/**
 * Has each link to a section name the page that it begins on; its heading where
 * that isn't known. It runs inside the page, so it can use nothing from this file.
 */
export function numberLinks(pages: [section: number, page: number][]): void {
  const { document } = globalThis as unknown as Page
  const known = new Map(pages)
  for (const link of document.querySelectorAll('a[href^="#section-"]')) {
    const section = link.getAttribute('href')!.slice(1)
    const page = known.get(Number(section.slice('section-'.length)))
    const heading = document.getElementById(section)?.querySelector('h1, h2, h3, h4, h5, h6')
    link.textContent = page ? `p. ${page}` : (heading?.textContent ?? '')
  }
}
