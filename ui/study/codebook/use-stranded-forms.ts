import { useEffect } from 'react'
import type { Codebook } from '../../../core/records/model/codebook-records'
import { wordTaker } from '../../kit/draft/left-words'
import { unsavedEdits, unsavedIds } from '../../kit/draft/unsaved'
import type { CodeDraft } from './CodeForm'

const OF_CODEBOOK = /^(code|dim)-/

/**
 * The form of a code that somebody deleted while the page was closed can't open again: what was typed
 * there comes up above the views.
 */
export function useStrandedForms(codebook: Codebook | undefined): void {
  const isKnown = codebook !== undefined
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the page opens: later, an open form holds them
  useEffect(() => {
    if (!codebook) return
    const { global, extensions, dimensions } = codebook
    const codes = [...global, ...extensions.flatMap((each) => each.codes)]
    if (codes.length === 0) return // a drive may be replacing the file
    const tags = dimensions.flatMap((dimension) => [dimension, ...dimension.values])
    const known = new Set([...codes, ...tags].map(({ id }) => id))
    for (const id of unsavedIds()) {
      if (!OF_CODEBOOK.test(id) || known.has(id)) continue
      const store = unsavedEdits<Pick<CodeDraft, 'name' | 'definition'>>(id)
      const { name, definition } = store.read() ?? {}
      const words = [name, definition].flatMap((field) => field?.to.trim() || [])
      if (words.length > 0) wordTaker()(words.join(': '))
      store.forget()
    }
  }, [isKnown])
}
