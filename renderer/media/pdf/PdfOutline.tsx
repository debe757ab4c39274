/*
 * Shows the table of contents of a PDF as nested lists of buttons and marks the entry for the
 * current page. The entries are read when the document changes, whereas the marked entry is
 * determined in each render from the page number. A click passes the entry's destination to the
 * parent, which has to go there.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { useEffect, useState } from 'react';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import styles from './PdfSidebar.module.css';
import { currentOutlineEntry, type PdfOutlineEntry, readPdfOutline } from './readPdfOutline';

interface PdfOutlineProps {
  doc: PDFDocumentProxy;
  pageNumber: number;
  onGoToDestination: (destination: string | unknown[]) => void;
}

interface EntriesProps extends Pick<PdfOutlineProps, 'onGoToDestination'> {
  entries: readonly PdfOutlineEntry[];
  /**
   * Compared by identity, so this has to be an object from the same tree as `entries`, not a copy.
   */
  current: PdfOutlineEntry | null;
}

/**
 * Renders itself for the children and passes `current` down unchanged, so an entry can be marked
 * at any depth.
 */
function Entries({ entries, current, onGoToDestination }: EntriesProps) {
  return (
    <ul>
      {entries.map((entry, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a document's table of contents never changes
        <li key={place}>
          <button
            type="button"
            className={styles.entry}
            title={entry.title}
            dir="auto"
            aria-current={entry === current ? 'location' : undefined}
            onClick={() => entry.destination && onGoToDestination(entry.destination)}
          >
            {entry.title}
          </button>
          {entry.children.length > 0 && (
            <Entries entries={entry.children} current={current} onGoToDestination={onGoToDestination} />
          )}
        </li>
      ))}
    </ul>
  );
}

export function PdfOutline({ doc, pageNumber, onGoToDestination }: PdfOutlineProps) {
  // Null until the outline has been read. This differs from an empty list, which shows the text
  // for no contents: while reading, that text would be premature.
  const [entries, setEntries] = useState<PdfOutlineEntry[] | null>(null);
  useEffect(() => {
    // Reading can end after the outline was closed or the document was replaced. The flag then
    // drops the late result, so it can't overwrite the entries of the newer document.
    let isShown = true;
    const show = (read: PdfOutlineEntry[]) => isShown && setEntries(read);
    // A failure is logged and then treated like a document without contents. After the cleanup, it
    // is neither logged nor shown.
    readPdfOutline(doc).then(show, (failure) => {
      if (isShown) log.warn('[PdfViewer/outline]', failure);
      show([]);
    });
    return () => {
      isShown = false;
    };
  }, [doc]);
  if (entries?.length === 0) return <p className={styles.none}>{translator.__('pdf_viewer_no_contents')}</p>;
  return (
    <nav className={styles.outline}>
      <Entries
        entries={entries ?? []}
        current={currentOutlineEntry(entries ?? [], pageNumber)}
        onGoToDestination={onGoToDestination}
      />
    </nav>
  );
}
