import { extensionOf } from '../../core/base/text'
import { SPSS_EXTENSIONS } from '../../core/reading/model/formats'
import { MEDIA_EXTENSIONS } from '../../core/sessions/model/recording-formats'

const among = (extensions: readonly string[]) => {
  const all = new Set(extensions.map((extension) => `.${extension}`))
  return (path: string): boolean => all.has(extensionOf(path))
}

const IMPORTED = [...MEDIA_EXTENSIONS, ...SPSS_EXTENSIONS, 'docx', 'pdf', 'xlsx']

/** What no editor shows, but a Study does once it is imported. */
export const showsInStudy = among(IMPORTED)

/** What no editor shows. */
export const isNoText = among([...IMPORTED, 'gif', 'jpeg', 'jpg', 'png', 'pptx', 'webp', 'zip'])
