/*
 * Lists a thumbnail for each page and keeps the one of the current page in view. The list element
 * is also the scroll area that `PdfThumbnail` looks for by its class.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { useEffect, useRef } from 'react';
import styles from './PdfSidebar.module.css';
import { PdfThumbnail } from './PdfThumbnail';

interface PdfThumbnailListProps {
  doc: PDFDocumentProxy;
  pageNumber: number;
  rotation: number;
  onGoToPage: (pageNumber: number) => void;
}

export function PdfThumbnailList({ doc, pageNumber, rotation, onGoToPage }: PdfThumbnailListProps) {
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Page 5 is the child at index 4, so nothing but thumbnails may be put into the list element.
    // With `nearest`, a thumbnail that is already fully visible doesn't move.
    list.current?.children[pageNumber - 1]?.scrollIntoView({ block: 'nearest' });
  }, [pageNumber]);
  return (
    <div ref={list} className={styles.list}>
      {Array.from({ length: doc.numPages }, (_, place) => place + 1).map((page) => (
        <PdfThumbnail
          key={page}
          doc={doc}
          page={page}
          rotation={rotation}
          active={page === pageNumber}
          onClick={onGoToPage}
        />
      ))}
    </div>
  );
}
