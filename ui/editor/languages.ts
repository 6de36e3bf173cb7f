import { markdown } from '@codemirror/lang-markdown'
import { yaml, yamlFrontmatter } from '@codemirror/lang-yaml'
import { StreamLanguage } from '@codemirror/language'
import { r } from '@codemirror/legacy-modes/mode/r'
import type { Extension } from '@codemirror/state'
import { styleTags, tags } from '@lezer/highlight'
import { extensionOf } from '../../core/base/text'

// A list's dashes are no code.
const calmLists = { props: [styleTags({ ListMark: tags.punctuation })] }

/** Findings, summaries and skills begin with YAML. */
const markdownText = () => yamlFrontmatter({ content: markdown({ extensions: calmLists }) })

const LANGUAGES: Record<string, () => Extension> = {
  '.md': markdownText,
  '.markdown': markdownText,
  '.yaml': yaml,
  '.yml': yaml,
  '.r': () => StreamLanguage.define(r),
}

/** How a file's text is coloured; plain for any other kind. */
export const languageFor = (path: string): Extension => LANGUAGES[extensionOf(path)]?.() ?? []
