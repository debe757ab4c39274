import { extname } from 'node:path';
import { withoutDirectionMarks } from '../../common/withoutDirectionMarks';

// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what must not reach a file name
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f\u007f]/g;

/** Linux counts bytes: a title of a hundred Chinese characters is too long for it. */
const MOST_BYTES = 255;
const LONGEST_ENDING = 16;

function shortened(name: string): string {
  if (process.platform !== 'linux' || Buffer.byteLength(name) <= MOST_BYTES) return name;
  const ending = extname(name).length <= LONGEST_ENDING ? extname(name) : '';
  const start = Buffer.from(name).subarray(0, MOST_BYTES - Buffer.byteLength(ending));
  // Streaming leaves out a character that was cut in two.
  return new TextDecoder().decode(start, { stream: true }) + ending;
}

/** A file name that is safe on every desktop system, without any folder. */
export function safeFileName(value: unknown): string {
  const last = withoutDirectionMarks(String(value ?? ''))
    .split(/[/\\]/)
    .at(-1) as string;
  return shortened(last.replace(FORBIDDEN, '').replace(/[. ]+$/, '')) || 'download';
}
