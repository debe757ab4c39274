import { readFile } from 'node:fs/promises';
import { strFromU8, unzipSync } from 'fflate';
import type { Blob } from '../recorder/blobs';
import { htmlToText } from './htmlToText';

const readWord = (bytes: Uint8Array): string => {
  const { 'word/document.xml': text } = unzipSync(bytes, { filter: ({ name }) => name === 'word/document.xml' });
  return text ? htmlToText(strFromU8(text).replace(/<\/w:p>/g, '</p>')) : '';
};

/** The text of a document, or nothing for a kind that can't be read. */
export async function readDocument({ path, name }: Blob): Promise<string> {
  const bytes = new Uint8Array(await readFile(path));
  const ending = name.toLowerCase().split('.').at(-1);
  if (ending === 'pdf') return (await import('./readPdf')).readPdf(bytes);
  if (ending === 'docx') return readWord(bytes);
  return ['txt', 'md', 'vtt', 'srt', 'csv'].includes(ending ?? '') ? strFromU8(bytes) : '';
}
