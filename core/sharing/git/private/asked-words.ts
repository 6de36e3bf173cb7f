import type { PrivateWord } from '../../model/git-sync'
import type { AnsweredWord } from './nobody'
import type { PrivateFind } from './private-finder'

/** So many places of a word reach the window; an answer holds for no others. */
const MOST_PLACES = 500

/** What a Sync asks about one word, with all that the answer holds for. */
export type AskedWord = PrivateWord & AnsweredWord

/** What was found, by word: first those that name most sentences by themselves. */
export function askedWords(found: readonly PrivateFind[]): AskedWord[] {
  const words = new Map<string, AskedWord & { sentences: Set<string> }>()
  const later: PrivateFind[] = []
  const add = ({ value, isName, sentence: _, author: __, ...place }: PrivateFind) => {
    const word = words.get(value)
    if (word && word.places.length < MOST_PLACES) word.places.push(place)
  }
  for (const find of found) {
    const { value, isName, sentence } = find
    const word = words.get(value) ?? { value, isName, places: [], count: 0, sentences: new Set() }
    words.set(value, word)
    word.count++
    if (sentence === null || word.sentences.has(sentence)) later.push(find)
    else if (word.places.length < MOST_PLACES) {
      word.sentences.add(sentence)
      add(find)
    }
  }
  for (const find of later) add(find)
  return [...words.values()].sort((a, b) => b.sentences.size - a.sentences.size)
}
