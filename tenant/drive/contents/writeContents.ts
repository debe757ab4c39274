import { open } from 'node:fs/promises';
import { crc32 } from 'node:zlib';
import { writePdf } from '../../files/writePdf';
import { endingOf, kindOf } from './fileKinds';
import { mediaSample, SAMPLE_LOOKS } from './mediaSamples';
import { isPacked, writeOffice } from './writeOffice';
import { writeText } from './writeText';

/** Describes a generated file, whose bytes are created when they are first needed. */
export interface Contents {
  name: string;
  /** Files with the same type and `content` have the same bytes. */
  content: string;
  text?: string;
  size: number;
}

const KILOBYTE = 1024;
/**
 * Number of characters of generated text in a document. The search uses the same text, so it finds the words of the
 * document.
 */
const READABLE = 1200;

const seedOf = (content: string) => crc32(content);

/** Returns the file's size in bytes: the given one, the size of its text, or a typical one for its type. */
export function sizeOfContents({ name, content, text, size }: Omit<Contents, 'size'> & { size?: number }): number {
  if (size !== undefined) return size;
  const { shows, sizes } = kindOf(name);
  if (text !== undefined && isPacked(endingOf(name))) return writeOffice(endingOf(name), text).length;
  if (text !== undefined && (shows === 'text' || shows === 'web')) return Buffer.byteLength(text);
  const [least, most] = sizes;
  // The cube makes most of these values very small, so that there are many small files and few large ones.
  const share = (seedOf(`size of ${content}`) / 2 ** 32) ** 3;
  return Math.round((least + (most - least) * share) * KILOBYTE) + (seedOf(content) % KILOBYTE);
}

/** Returns the text in a file. Empty for images and other files without text. */
export function textOfContents({ name, content, text, size }: Contents): string {
  if (text !== undefined) return text;
  const ending = endingOf(name);
  const { shows } = kindOf(name);
  if (shows === 'text') return writeText(ending, seedOf(content), Math.min(size, READABLE));
  if (ending === 'xlsx' || ending === 'ods') return writeText('csv', seedOf(content), READABLE);
  return shows === 'pdf' || isPacked(ending) ? writeText('txt', seedOf(content), READABLE) : '';
}

/** Fills a media file up to its size with bytes that players ignore. */
function filler(ending: string, length: number): Buffer {
  if (['mp4', 'mov', 'm4a'].includes(ending)) {
    const box = Buffer.alloc(16);
    box.writeUInt32BE(1);
    box.write('free', 4);
    box.writeBigUInt64BE(BigInt(length), 8);
    return box;
  }
  const element = Buffer.alloc(9, 0);
  element.writeUInt8(0xec);
  element.writeBigUInt64BE(BigInt(length - 9) | (1n << 56n), 1);
  return element;
}

async function bytesOf(contents: Contents): Promise<{ start: Buffer; end?: Buffer }> {
  const { name, content, size } = contents;
  const ending = endingOf(name);
  const { shows } = kindOf(name);
  if (shows === 'text') {
    return { start: Buffer.from(contents.text ?? writeText(ending, seedOf(content), size)) };
  }
  if (isPacked(ending)) return { start: writeOffice(ending, textOfContents(contents), size) };
  if (shows === 'pdf') {
    const pdf = writePdf(textOfContents(contents).split('\n\n'));
    // PDF readers search for `startxref` at the end of the file, so this part is repeated after the zero bytes that
    // fill the file.
    return { start: pdf, end: pdf.subarray(pdf.lastIndexOf('startxref')) };
  }
  if (shows === 'web') return { start: Buffer.from(contents.text ?? `${content}\n`) };
  const sample = await mediaSample(ending, seedOf(content) % SAMPLE_LOOKS);
  const rest = size - sample.length;
  const canBeFilled = shows === 'video' || ending === 'm4a';
  return { start: canBeFilled && rest > 16 ? Buffer.concat([sample, filler(ending, rest)]) : sample };
}

/** Writes a file with exactly the given size. The unused part takes no disk space. */
export async function writeContents(path: string, contents: Contents): Promise<void> {
  const { start, end = Buffer.alloc(0) } = await bytesOf(contents);
  const free = contents.size - start.length - end.length;
  if (free < 0) throw new Error(`${contents.size} bytes are too few for ${contents.name}.`);
  const file = await open(path, 'w');
  try {
    await file.writev([start]);
    if (free > 0) await file.truncate(contents.size - end.length);
    if (end.length > 0) await file.write(end, 0, end.length, contents.size - end.length);
  } finally {
    await file.close();
  }
}
