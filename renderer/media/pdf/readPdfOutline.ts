/*
 * Reads a PDF's table of contents into a tree with page numbers that count from 1, and finds the
 * entry for the current page. Destinations are resolved once while reading, so the later lookup
 * needs no document and is synchronous.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist';

type PdfDestination = string | unknown[] | null;

export interface PdfOutlineEntry {
  title: string;
  destination: PdfDestination;
  /** Null when the entry's page can't be found. */
  pageNumber: number | null;
  children: PdfOutlineEntry[];
}

type RawEntry = Awaited<ReturnType<PDFDocumentProxy['getOutline']>>[number];

async function pageOf(doc: PDFDocumentProxy, destination: PdfDestination): Promise<number | null> {
  try {
    const explicit = typeof destination === 'string' ? await doc.getDestination(destination) : destination;
    const [page] = explicit ?? [];
    // A page index counts from 0, so 0 becomes page 1. This check must come before the next line,
    // where 0 is falsy and would give null.
    if (Number.isInteger(page)) return (page as number) + 1;
    return page && typeof page === 'object' ? (await doc.getPageIndex(page as never)) + 1 : null;
  } catch {
    return null;
  }
}

const readEntries = (doc: PDFDocumentProxy, entries: readonly RawEntry[]): Promise<PdfOutlineEntry[]> =>
  Promise.all(
    entries.map(async ({ title, dest, items }) => ({
      title,
      destination: dest,
      pageNumber: await pageOf(doc, dest),
      children: await readEntries(doc, items),
    })),
  );

export const readPdfOutline = async (doc: PDFDocumentProxy): Promise<PdfOutlineEntry[]> =>
  readEntries(doc, (await doc.getOutline()) ?? []);

const inOrder = (entries: readonly PdfOutlineEntry[]): PdfOutlineEntry[] =>
  entries.flatMap((entry) => [entry, ...inOrder(entry.children)]);

/** Returns the last entry of the table of contents that starts on the given page or before it. */
export function currentOutlineEntry(entries: readonly PdfOutlineEntry[], pageNumber: number): PdfOutlineEntry | null {
  let pick: PdfOutlineEntry | null = null;
  for (const entry of inOrder(entries)) {
    if (entry.pageNumber === null || entry.pageNumber > pageNumber) continue;
    // With `>=`, the later of two entries on the same page wins. An entry that points back to an
    // earlier page doesn't replace the pick.
    if (entry.pageNumber >= (pick?.pageNumber ?? 0)) pick = entry;
  }
  return pick;
}
