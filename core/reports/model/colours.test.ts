/*
 * Pins the colours derived from the built-in brand, and checks contrast and the round trip through
 * HSL on other colours.
 */
import { expect, test } from 'vitest'
import { contrast, fromHsl, onColour, toHsl } from './colours'
import { BUILT_IN_BRAND } from './default-brand'
import { chartColours, reportTones } from './report-colours'

test('the built-in brand gives the charts and reports these colours', () => {
  expect(chartColours(BUILT_IN_BRAND)).toEqual({
    primary: '#1d1c1a',
    accent: '#2b4c7e',
    palette: ['#2b4c7e', '#85622d', '#622d85', '#50852d', '#852d50', '#2d8562'],
    better: '#2d8552',
    worse: '#85362d',
    neutral: '#a9a9a8',
    light: '#d9dfe8',
    muted: '#6c6b6a',
    grid: '#e4e4e4',
  })
  expect(reportTones(BUILT_IN_BRAND)).toMatchObject({
    onWorse: '#ffffff',
    worseTint: '#ebdfdd',
    worseInk: '#5d2620',
    panel: '#f1f1f1',
  })
  // A bright yellow accent is too pale for text on white, so the derived inks must still reach a
  // contrast of 4.5. Short hex forms are accepted too.
  const bright = reportTones({ colours: { primary: '#000', accent: '#fc0' } })
  for (const ink of [bright.better, bright.worse, bright.accentInk])
    expect(contrast(ink, '#fff')).toBeGreaterThanOrEqual(4.5)
  expect(onColour('#2b4c7e')).toBe('#ffffff')
  expect(onColour('#fd0')).toBe('#1d1c1a')
})

test.each(['#000000', '#ffffff', '#ff0000', '#1234ff', '#c0ffee', '#808080', '#fedcba'])(
  '%s comes back from its hue',
  (colour) => {
    const { hue, saturation, lightness } = toHsl(colour)
    // `hue - 360` is the same angle a full turn back, so `fromHsl` has to wrap negative hues: 240
    // arrives as -120.
    expect(fromHsl(hue - 360, saturation, lightness)).toBe(colour)
  },
)
