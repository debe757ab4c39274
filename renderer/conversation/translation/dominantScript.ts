type Script = 'latin' | 'greek' | 'cyrillic' | 'hebrew' | 'arabic' | 'devanagari' | 'thai' | 'hangul' | 'cjk';

/** Unicode ranges of each script. Both ends are included. */
const SCRIPT_RANGES: ReadonlyArray<readonly [script: Script, from: number, to: number]> = [
  ['latin', 0x41, 0x5a],
  ['latin', 0x61, 0x7a],
  ['latin', 0xc0, 0x24f],
  ['latin', 0x1e00, 0x1eff],
  ['greek', 0x370, 0x3ff],
  ['cyrillic', 0x400, 0x52f],
  ['hebrew', 0x590, 0x5ff],
  ['arabic', 0x600, 0x77f],
  ['devanagari', 0x900, 0x97f],
  ['thai', 0xe00, 0xe7f],
  ['hangul', 0x1100, 0x11ff],
  ['hangul', 0x3130, 0x318f],
  ['hangul', 0xac00, 0xd7af],
  ['cjk', 0x3040, 0x30ff],
  ['cjk', 0x3400, 0x4dbf],
  ['cjk', 0x4e00, 0x9fff],
];

const scriptOfCodePoint = (codePoint: number): Script | null =>
  SCRIPT_RANGES.find(([, from, to]) => codePoint >= from && codePoint <= to)?.[0] ?? null;

/**
 * Returns the writing system of most letters in a text, for example Latin. If two are equally frequent, returns the one
 * that occurs first. Null when the text has no known letters.
 */
export function dominantScript(text: unknown): Script | null {
  if (typeof text !== 'string') return null;
  const counts = new Map<Script, number>();
  for (const character of text) {
    const script = scriptOfCodePoint(character.codePointAt(0) as number);
    if (script) counts.set(script, (counts.get(script) ?? 0) + 1);
  }
  let winner: Script | null = null;
  for (const [script, count] of counts) {
    if (winner === null || count > (counts.get(winner) as number)) winner = script;
  }
  return winner;
}
