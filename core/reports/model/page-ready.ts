/** As much of a page's `document` as this needs. */
interface Page {
  fonts: { ready: Promise<unknown> }
  images: Iterable<{ decode(): Promise<void> }>
}

/**
 * Until a report's fonts are there and its pictures drawn, what fits can't be
 * measured. Pictures that can't be drawn hold nothing up.
 */
export async function pageReady({ fonts, images }: Page): Promise<void> {
  await fonts.ready
  await Promise.allSettled([...images].map((image) => image.decode()))
}
