import { all, attribute, own } from '../../office'

/** How the names that drawings use are called in a theme. */
const NAMES: Record<string, string> = { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' }
const PRESETS: Record<string, string> = {
  black: '000000',
  white: 'ffffff',
  red: 'ff0000',
  blue: '0000ff',
  yellow: 'ffff00',
}

export type Theme = Map<string, string>
export function readTheme(theme?: Document): Theme {
  const scheme = theme && all(theme, 'clrScheme')[0]
  return new Map(
    [...(scheme?.children ?? [])].map(({ localName, firstElementChild: color }) => [
      localName,
      attribute(color!, 'lastClr') ?? attribute(color!) ?? '000000',
    ]),
  )
}

const share = (element?: Element, name = 'val') => Number(attribute(element, name) ?? 0) / 100_000

/** The colour inside a fill or a line. */
export function colorOf(holder: Element | undefined, theme: Theme): string | undefined {
  const color = [...(holder?.children ?? [])].find(({ localName }) => localName.endsWith('Clr'))
  if (!color) return undefined
  const name = attribute(color, 'lastClr') ?? attribute(color) ?? ''
  const plain = theme.get(NAMES[name] ?? name) ?? PRESETS[name] ?? (/^[\da-f]{6}$/i.test(name) ? name : '808080')
  let parts = [0, 2, 4].map(at => parseInt(plain.slice(at, at + 2), 16))
  let alpha = 1
  for (const change of color.children) {
    const part = share(change)
    if (/^(lumMod|shade)$/.test(change.localName)) parts = parts.map(one => one * part)
    else if (change.localName === 'lumOff') parts = parts.map(one => one + 255 * part)
    else if (change.localName === 'tint') parts = parts.map(one => one * part + 255 * (1 - part))
    else if (change.localName === 'alpha') alpha = part
  }
  return `rgb(${parts.map(one => Math.round(Math.min(255, one))).join(' ')} / ${alpha})`
}

/** What a shape is filled with, as styles say it. */
export function fillOf(properties: Element | undefined, theme: Theme): string | undefined {
  const solid = own(properties, 'solidFill')
  if (solid) return colorOf(solid, theme)
  const gradient = own(properties, 'gradFill')
  const stops = [...(own(gradient, 'gsLst')?.children ?? [])].map(
    stop => `${colorOf(stop, theme)} ${share(stop, 'pos') * 100}%`,
  )
  if (!stops.length) return undefined
  const angle = Number(attribute(own(gradient, 'lin'), 'ang') ?? 0) / 60_000
  return own(gradient, 'path')
    ? `radial-gradient(${stops.join()})`
    : `linear-gradient(${angle + 90}deg, ${stops.join()})`
}
