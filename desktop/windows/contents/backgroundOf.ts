import type { Protocol } from 'devtools-protocol';

const named: Record<string, string> = { white: '#ffffff', black: '#000000', transparent: '#00000000' };

/**
 * Returns the background colour that is visible until the page paints. In Electron's options, the opacity comes first:
 * #AARRGGBB.
 */
export function backgroundOf(options: { backgroundColor?: string; transparent?: boolean }): Protocol.DOM.RGBA | null {
  const text = options.backgroundColor ?? (options.transparent ? 'transparent' : '');
  const digits = (named[text.toLowerCase()] ?? text).replace('#', '');
  const long = digits.length < 6 ? digits.replace(/./g, '$&$&') : digits;
  if (!/^([\da-f]{2}){3,4}$/i.test(long)) return null;
  const value = Number.parseInt(long.length === 6 ? `ff${long}` : long, 16);
  const byte = (shift: number) => (value >>> shift) & 0xff;
  return { r: byte(16), g: byte(8), b: byte(0), a: byte(24) / 255 };
}
