import { extname } from 'node:path';
import { deviceName } from '../common/editableFiles';
import { withoutDirectionMarks } from '../common/withoutDirectionMarks';

// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what must not reach a file name
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f\u007f]/g;

/** What file systems take. Linux counts bytes: a title of a hundred Chinese characters is too long for it. */
const LONGEST = 255;
const LONGEST_ENDING = 16;

function shortened(name: string, longest: number): string {
  const length = process.platform === 'linux' ? Buffer.byteLength(name) : name.length;
  if (length <= longest) return name;
  const ending = extname(name).length <= LONGEST_ENDING ? extname(name) : '';
  const start = Buffer.from(name).subarray(0, longest - Buffer.byteLength(ending));
  // Streaming leaves out a character that was cut in two.
  return new TextDecoder().decode(start, { stream: true }) + ending;
}

/** A file name that is safe on every desktop system, without any folder; its ending stays when it is too long. */
export function safeFileName(value: unknown, longest = LONGEST): string {
  const last = withoutDirectionMarks(String(value ?? ''))
    .split(/[/\\]/)
    .at(-1) as string;
  const safe = last.replace(FORBIDDEN, '').replace(/(?<![. ])[. ]+$/, '');
  return shortened(deviceName.test(safe) ? `_${safe}` : safe, longest) || 'download';
}
