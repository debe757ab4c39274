/*
 * Checks which script wins, including ties, mixed scripts, values that aren't text, and letters
 * outside the listed ranges, which aren't counted.
 */
import { expect, it } from 'vitest';
import { dominantScript } from './dominantScript';

it.each([
  ['Hello мир', 'latin'],
  ['мир hi', 'cyrillic'],
  ['ab мы', 'latin'],
  ['мы ab', 'cyrillic'],
  ['12!! 🎉', null],
  ['', null],
  [5, null],
  ['한글 ㅋ', 'hangul'],
  ['ひらカタ漢', 'cjk'],
  ['\u{20000}', null],
  ['éẞ', 'latin'],
  ['ʰ', null],
])('finds the writing system of most letters in %j: %s', (text, script) => expect(dominantScript(text)).toBe(script));
