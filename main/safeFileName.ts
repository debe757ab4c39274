import { extname } from 'node:path';
import { reservedDeviceName } from '../common/editableFiles';
import { withoutDirectionMarks } from '../common/withoutDirectionMarks';

// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters must not appear in file names
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f\u007f]/g;

/**
 * Longest file name, in characters. On Linux, the limit counts bytes, so a name of a hundred Chinese characters is too
 * long.
 */
const LONGEST = 255;
const LONGEST_ENDING = 16;

function shortened(name: string, longest: number): string {
  const length = process.platform === 'linux' ? Buffer.byteLength(name) : name.length;
  if (length <= longest) return name;
  const ending = extname(name).length <= LONGEST_ENDING ? extname(name) : '';
  const start = Buffer.from(name).subarray(0, longest - Buffer.byteLength(ending));
  // With `stream`, the decoder drops the last character if it was cut in two.
  return new TextDecoder().decode(start, { stream: true }) + ending;
}

/**
 * Returns a file name that is valid on all desktop systems. A folder before the name is removed. A name that is too
 * long is shortened, but keeps its extension.
 */
export function safeFileName(value: unknown, longest = LONGEST): string {
  const last = withoutDirectionMarks(String(value ?? ''))
    .split(/[/\\]/)
    .at(-1) as string;
  const safe = last.replace(FORBIDDEN, '').replace(/(?<![. ])[. ]+$/, '');
  return shortened(reservedDeviceName.test(safe) ? `_${safe}` : safe, longest) || 'download';
}
