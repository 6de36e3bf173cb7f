import { BUILT_IN_BRAND } from './default-brand'

/** Colours are `#` and 3 or 6 hexadecimal digits; results have 6, in lower case. */

export const WHITE = '#ffffff'
export const BLACK = '#000000'

type Channels = [red: number, green: number, blue: number]

export const clamp = (value: number, low: number, high: number): number =>
  Math.min(high, Math.max(low, value))

/** A colour's six digits alone. */
export function hexDigits(colour: string): string {
  const digits = colour.replace('#', '').toLowerCase()
  return digits.length === 3 ? digits.replace(/./g, '$&$&') : digits
}

/** Each 0 to 255. */
export function rgb(colour: string): Channels {
  const digits = hexDigits(colour)
  const channel = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16) || 0
  return [channel(0), channel(2), channel(4)]
}

const fromChannels = (channels: readonly number[]): string =>
  `#${channels.map((channel) => Math.round(channel).toString(16).padStart(2, '0')).join('')}`

/** As WCAG 2 weighs it: 0 for black, 1 for white. */
function luminance(colour: string): number {
  const [red, green, blue] = rgb(colour).map((value) => {
    const channel = value / 255
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  }) as Channels
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** WCAG 2: 1 for the same colour, 21 for black on white. */
export function contrast(a: string, b: string): number {
  const [darker, lighter] = [luminance(a), luminance(b)].sort((x, y) => x - y) as [number, number]
  return (lighter + 0.05) / (darker + 0.05)
}

export function mixColour(from: string, to: string, share: number): string {
  const target = rgb(to)
  return fromChannels(rgb(from).map((value, i) => value + (target[i]! - value) * share))
}

/** What is read best on a background: white, or the ink where that stands out more. */
export const onColour = (
  background: string,
  ink: string = BUILT_IN_BRAND.colours.primary,
): string => (contrast(background, WHITE) >= contrast(background, ink) ? WHITE : ink)

interface Hsl {
  /** Degrees, from 0 up to 360. */
  hue: number
  /** 0 to 1. */
  saturation: number
  lightness: number
}

export function toHsl(colour: string): Hsl {
  const [red, green, blue] = rgb(colour).map((value) => value / 255) as Channels
  const most = Math.max(red, green, blue)
  const span = most - Math.min(red, green, blue)
  const lightness = most - span / 2
  if (span === 0) return { hue: 0, saturation: 0, lightness }
  const sixth =
    most === red
      ? ((green - blue) / span + 6) % 6
      : most === green
        ? (blue - red) / span + 2
        : (red - green) / span + 4
  return { hue: sixth * 60, saturation: span / (1 - Math.abs(2 * lightness - 1)), lightness }
}

/** Hues beyond the circle wrap round. */
export function fromHsl(hue: number, saturation: number, lightness: number): string {
  const reach = saturation * Math.min(lightness, 1 - lightness)
  const channel = (offset: number) => {
    const twelfth = (((offset + hue / 30) % 12) + 12) % 12
    return 255 * (lightness - reach * clamp(Math.min(twelfth - 3, 9 - twelfth), -1, 1))
  }
  return fromChannels([channel(0), channel(8), channel(4)])
}
