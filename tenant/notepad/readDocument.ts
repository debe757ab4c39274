/*
 * Extracts plain text from an uploaded document, choosing the method by the ending of its name and
 * not by its content. Office files are unzipped, and their XML then passes through the same
 * conversion as HTML.
 */
import { readFile } from 'node:fs/promises';
import { strFromU8, unzipSync } from 'fflate';
import type { Blob } from '../recorder/blobs';
import { htmlToText } from './htmlToText';

/** The files inside an Office document that contain its text. */
const OFFICE_PARTS: Record<string, RegExp> = {
  docx: /^word\/document\.xml$/,
  xlsx: /^xl\/(?:sharedStrings|worksheets\/sheet\d+)\.xml$/,
  pptx: /^ppt\/slides\/slide\d+\.xml$/,
  odt: /^content\.xml$/,
  ods: /^content\.xml$/,
  odp: /^content\.xml$/,
};

/**
 * Paragraph and row ends become "</p>", because htmlToText knows only HTML tags as line ends and
 * would join the lines. Cell ends become spaces to keep neighbouring values apart.
 */
const readOffice = (bytes: Uint8Array, parts: RegExp): string =>
  Object.values(unzipSync(bytes, { filter: ({ name }) => parts.test(name) }))
    .map((part) =>
      htmlToText(
        strFromU8(part)
          .replace(/<\/(?:[wa]:p|text:[ph]|row)>/g, '</p>')
          .replace(/<\/c>/g, ' '),
      ),
    )
    .join('\n');

/** Returns the text in a document. Empty for an unknown file type. */
export async function readDocument({ path, name }: Pick<Blob, 'path' | 'name'>): Promise<string> {
  const bytes = new Uint8Array(await readFile(path));
  // "Plan.DOCX" gives "docx".
  const ending = name.toLowerCase().split('.').at(-1);
  if (ending === 'pdf') return (await import('./readPdf')).readPdf(bytes);
  const parts = OFFICE_PARTS[ending ?? ''];
  if (parts) return readOffice(bytes, parts);
  return ['txt', 'md', 'vtt', 'srt', 'csv', 'json', 'html', 'log'].includes(ending ?? '') ? strFromU8(bytes) : '';
}
