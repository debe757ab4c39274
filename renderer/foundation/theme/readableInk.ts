import { clamp } from '../../../common/clamp';

type Rgb = readonly [red: number, green: number, blue: number];

const clampByte = (value: number) => clamp(Math.round(value), 0, 255);

/** Returns the values inside `rgb(…)` or `rgba(…)`. Null for other texts. */
function functionParts(text: string): string[] | null {
  const inside = /^rgba?\((.*)\)$/.exec(text)?.[1];
  return inside === undefined ? null : inside.split(/[\s,/]+/).filter(Boolean);
}

function parseHex(digits: string): Rgb | null {
  const isShort = digits.length === 3 || digits.length === 4;
  if (!isShort && digits.length !== 6 && digits.length !== 8) return null;
  const parts = isShort
    ? [...digits.slice(0, 3)].map((digit) => digit + digit)
    : [digits.slice(0, 2), digits.slice(2, 4), digits.slice(4, 6)];
  const values = parts.map((part) => Number.parseInt(part, 16));
  return values.some(Number.isNaN) ? null : (values as unknown as Rgb);
}

/** Reads a hex or `rgb()` colour. Null for names, variables and other forms. */
export function parseColor(value: string | null | undefined): Rgb | null {
  const text = (value ?? '').trim().toLowerCase();
  if (text.startsWith('#')) return parseHex(text.slice(1));
  const parts = functionParts(text)?.slice(0, 3);
  if (!parts || parts.length < 3) return null;
  const values = parts.map((part) => (part.endsWith('%') ? (Number.parseFloat(part) / 100) * 255 : Number(part)));
  return values.some(Number.isNaN) ? null : (values.map(clampByte) as unknown as Rgb);
}

function parseAlpha(value: string | null | undefined): number {
  const text = (value ?? '').trim().toLowerCase();
  const hex = /^#[0-9a-f]{6}([0-9a-f]{2})$/.exec(text)?.[1];
  if (hex) return Number.parseInt(hex, 16) / 255;
  const part = functionParts(text)?.[3];
  if (part === undefined) return 1;
  const alpha = part.endsWith('%') ? Number.parseFloat(part) / 100 : Number(part);
  return Number.isNaN(alpha) ? 1 : clamp(alpha, 0, 1);
}

function luminance(colour: Rgb): number {
  const [red, green, blue] = colour.map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as unknown as Rgb;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(a: Rgb, b: Rgb): number {
  const [lighter, darker] = [luminance(a), luminance(b)].sort((x, y) => y - x) as [number, number];
  return (lighter + 0.05) / (darker + 0.05);
}

const WHITE: Rgb = [255, 255, 255];
const BLACK: Rgb = [0, 0, 0];

/**
 * Returns the preferred text colour if it is readable on the background, otherwise white or black. Null when the
 * background can't be parsed.
 */
export function pickReadableInk(background: string, preferred: string, minimum = 4.5): string | null {
  const behind = parseColor(background);
  if (!behind) return null;
  const wanted = parseColor(preferred);
  if (wanted && contrast(behind, wanted) >= minimum) return preferred;
  return contrast(behind, WHITE) >= contrast(behind, BLACK) ? '#ffffff' : '#000000';
}

const mix = (a: Rgb, b: Rgb, share: number): Rgb =>
  a.map((channel, index) => Math.round(channel + ((b[index] as number) - channel) * share)) as unknown as Rgb;

const toHex = (colour: Rgb) => `#${colour.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;

/**
 * Returns the background colour, made darker or lighter until the text on it is readable. Null when one of the colours
 * can't be parsed.
 */
export function fillFor(colour: string, ink: string): string | null {
  const [fill, text] = [parseColor(colour), parseColor(ink)];
  if (!fill || !text) return null;
  const target = luminance(text) > 0.5 ? BLACK : WHITE;
  const steps = Array.from({ length: 101 }, (_, step) => mix(fill, target, step / 100));
  return toHex(steps.find((step) => contrast(step, text) >= 4.5) ?? target);
}

/** Returns how a semi-transparent colour looks on another one. */
export function blendColours(base: string, colour: string): string {
  const [below, above] = [parseColor(base), parseColor(colour)];
  return below && above ? toHex(mix(below, above, parseAlpha(colour))) : '';
}

type Appearance = 'light' | 'dark';

/** All backgrounds for text in the theme colour. The numbers are the shares of the theme colour in the background. */
const tintSurfaces: Record<Appearance, ReadonlyArray<readonly [surface: string, shares: readonly number[]]>> = {
  light: [
    ['#ffffff', [0, 0.1, 0.18, 0.2]],
    ['#f5f7fb', [0, 0.1, 0.18, 0.2]],
    ['#ededed', [0, 0.1]],
    ['#e6e9ed', [0, 0.1]],
  ],
  dark: [
    ['#000000', [0, 0.1, 0.18, 0.2, 0.22, 0.34]],
    ['#1c1c1e', [0, 0.1, 0.18, 0.2, 0.22, 0.34]],
    ['#252528', [0, 0.1, 0.2, 0.22]],
    ['#3c3c40', [0, 0.22]],
  ],
};

/**
 * Returns the theme colour, made darker or lighter until it is readable on all backgrounds in `tintSurfaces` and
 * `extras`.
 */
export function tintInk(colour: string, mode: Appearance, extras: readonly string[] = []): string | null {
  const tint = parseColor(colour);
  if (!tint) return null;
  const backgrounds = tintSurfaces[mode].flatMap(([surface, shares]) => {
    const base = parseColor(surface) as Rgb;
    const others = extras.map((extra) => parseColor(blendColours(surface, extra))).filter((behind) => behind !== null);
    return [...shares.map((share) => mix(base, tint, share)), ...others];
  });
  const target = mode === 'light' ? BLACK : WHITE;
  for (let step = 0; step <= 100; step++) {
    const candidate = mix(tint, target, step / 100);
    if (backgrounds.every((background) => contrast(background, candidate) >= 4.5)) return toHex(candidate);
  }
  return toHex(target);
}
