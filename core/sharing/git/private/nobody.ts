import { asMapping } from '../../../base/mapping'

/** What the researcher has said of private values that Syncs found: where they name nobody. */
export interface Nobody {
  /** Answers that do so everywhere. */
  words: ReadonlySet<string>
  /** Names that are words, too, in small letters: `will`, `mark`. */
  inSmallLetters: ReadonlySet<string>
  /** Sentences with a name that is none there, by their hashes. */
  sentences: ReadonlySet<string>
}

/** What an answer about a word holds for. */
export interface AnsweredWord {
  /** As private values are compared. */
  value: string
  /** Somebody is called so; other answers name nobody anywhere once they don't somewhere. */
  isName: boolean
  sentences: ReadonlySet<string>
}

const setOf = (value: unknown): ReadonlySet<string> =>
  new Set(Array.isArray(value) ? value.filter((each) => typeof each === 'string') : [])

/** Of the file in which they lie; whatever can't be read there is asked again. */
export function nobodyIn(kept: unknown): Nobody {
  const { words, inSmallLetters, sentences } = asMapping(kept) ?? {}
  return {
    words: setOf(words),
    inSmallLetters: setOf(inSmallLetters),
    sentences: setOf(sentences),
  }
}

/** For that file: what was known, and what was said now. */
export function withAnswers(
  nobody: Nobody,
  said: readonly AnsweredWord[],
): Record<keyof Nobody, string[]> {
  const names = said.filter(({ isName }) => isName)
  const others = said.filter(({ isName }) => !isName)
  const both = (known: ReadonlySet<string>, more: readonly string[]) => [
    ...new Set([...known, ...more]),
  ]
  return {
    words: both(
      nobody.words,
      others.map(({ value }) => value),
    ),
    inSmallLetters: both(
      nobody.inSmallLetters,
      names.map(({ value }) => value),
    ),
    sentences: both(
      nobody.sentences,
      names.flatMap(({ sentences }) => [...sentences]),
    ),
  }
}
