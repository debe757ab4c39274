import { readFile } from 'node:fs/promises';
import { strFromU8, unzipSync } from 'fflate';
import type { Blob } from '../recorder/blobs';
import { htmlToText } from './htmlToText';

async function readPdf(bytes: Uint8Array): Promise<string> {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const document = await getDocument({ data: bytes, verbosity: 0 }).promise;
  const pages: string[] = [];
  for (let number = 1; number <= document.numPages; number += 1) {
    const { items } = await (await document.getPage(number)).getTextContent();
    pages.push(items.map((item) => ('str' in item ? `${item.str}${item.hasEOL ? '\n' : ''}` : '')).join(''));
  }
  return pages.join('\n');
}

const readWord = (bytes: Uint8Array): string => {
  const { 'word/document.xml': text } = unzipSync(bytes, { filter: ({ name }) => name === 'word/document.xml' });
  return text ? htmlToText(strFromU8(text).replace(/<\/w:p>/g, '</p>')) : '';
};

/** The text of a document, or nothing for a kind that can't be read. */
export async function readDocument({ path, name }: Blob): Promise<string> {
  const bytes = new Uint8Array(await readFile(path));
  const ending = name.toLowerCase().split('.').at(-1);
  if (ending === 'pdf') return readPdf(bytes);
  if (ending === 'docx') return readWord(bytes);
  return ['txt', 'md', 'vtt', 'srt', 'csv'].includes(ending ?? '') ? strFromU8(bytes) : '';
}
