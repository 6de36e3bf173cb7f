import { norm } from '../../model/answers'

/** Words that nearly every survey asks with, in languages that write 3,5 and 12.500. */
const WORDS = new RegExp(
  `(?<!\\p{L})(?:${[
    'wie|welche[rsn]?|ihre?[nmrs]?|sie|dein[em]?|haben|wurden|und|der|das',
    'combien|vous|votre|vos|quel(?:le)?s?|avez|etes|est-ce',
    'cuant[oa]s?|cual|usted|su|sus|esta|anos|por favor',
    'quant[oaie]|quale?|lei|anni|sono|della?|nel|con|quantos|voce|sua|seu|foi|idade|que|por',
    'hoeveel|bent|welke?|uw|jouw|het|een|heeft|vindt',
    'hur|manga|mycket|vilken|vad|din|ditt|hvor|mange|meget|hvad|hvilken|er du|kuinka|paljonko|monta(?:ko)?|mita',
    'ile|czy|jak|jest|ktor[ay]|kolik|jste|jaka?|vas[ei]?|hany|mennyi|milyen|cat|cati|aveti|kac|ne kadar|nasil',
  ].join('|')})(?!\\p{L})|[\\p{Script=Cyrillic}\\p{Script=Greek}]`,
  'u',
)

/** `How`, `the`: an English questionnaire, wherever its computer stands. */
const ENGLISH = /\b(?:how|what|which|your?|the|of|are|did|with|is)\b/

const plain = (text: string): string => norm(text).normalize('NFD').replace(/\p{M}/gu, '')

/** Whether people who are asked so write 12.500 for thousands. */
export function asksWhereDotsPart(questions: readonly string[]): boolean {
  const asked = questions.map(plain)
  const count = (words: RegExp) => asked.filter((question) => words.test(question)).length
  return count(WORDS) > count(ENGLISH)
}
