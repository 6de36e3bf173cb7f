/*
 * Plays 20 seeded teams of 40 turns each; the seed is the message, so a failure names its game.
 */
import { expect, test } from 'vitest'
import { playPaperTeam } from '../scripts/endurance/paper-team'

// `npm run endurance` goes on for 10,000 texts.
test('whatever order texts arrive in, each that nobody deleted is there in the end, once', () => {
  for (let seed = 1; seed <= 20; seed++)
    expect(playPaperTeam({ seed, turns: 40 }), `${seed}`).toMatchObject({ lost: [], doubled: [] })
})
