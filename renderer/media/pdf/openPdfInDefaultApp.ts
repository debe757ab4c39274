import type { PDFDocumentProxy } from 'pdfjs-dist';
import { cutText } from '../../../common/cutText';
import { platform } from '../../foundation/platform/platform';

const LONGEST_NAME = 120;
// biome-ignore lint/suspicious/noControlCharactersInRegex: file names can't hold them
const REFUSED = /[\\/:*?"<>|\u0000-\u001f]/g;

/** A title as a file's name that every system takes. */
export function pdfExternalFileName(title: string): string {
  const name = cutText(title.replace(REFUSED, '_').replace(/\s+/g, ' ').trim(), LONGEST_NAME) || 'document';
  return /\.pdf$/i.test(name) ? name : `${name}.pdf`;
}

export async function openPdfInDefaultApp(doc: PDFDocumentProxy, title: string): Promise<void> {
  await platform.pdf.openExternally(pdfExternalFileName(title), await doc.getData());
}
