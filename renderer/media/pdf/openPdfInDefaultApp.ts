import type { PDFDocumentProxy } from 'pdfjs-dist';
import { cutText } from '../../../common/cutText';
import { platform } from '../../foundation/platform/platform';

const LONGEST_NAME = 120;
// biome-ignore lint/suspicious/noControlCharactersInRegex: file names can't contain control characters
const REFUSED = /[\\/:*?"<>|\u0000-\u001f]/g;

/** Converts a title to a file name without forbidden characters. The host also changes reserved names, such as CON. */
export function pdfExternalFileName(title: string): string {
  const name = cutText(title.replace(REFUSED, '_').replace(/\s+/g, ' ').trim(), LONGEST_NAME) || 'document';
  return /\.pdf$/i.test(name) ? name : `${name}.pdf`;
}

export async function openPdfInDefaultApp(doc: PDFDocumentProxy, title: string): Promise<void> {
  await platform.pdf.openExternally(pdfExternalFileName(title), await doc.getData());
}
