/*
 * Pins the suggested file names, with the fallback for a study whose name leaves no usable
 * character.
 */
import { expect, test } from 'vitest'
import { fileName } from './synthesis'

test.each([
  ['Onboarding <2>', 'onboarding-2-synthesis'],
  ['Über Café!', 'uber-cafe-synthesis'],
  ['!!!', 'study-synthesis'],
])('the synthesis of %s is saved as %s', (study, name) => expect(fileName(study)).toBe(name))
