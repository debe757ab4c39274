/*
 * Connects a PDF viewer controller to two page elements and mirrors what it reports into React
 * state. The effect makes one controller per document, whose callbacks update the view, while the
 * returned functions pass the buttons' commands the other way. Rotation and two-page mode have no
 * callback here, so their functions write the state themselves.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type RefObject, useEffect, useState } from 'react';
import { clamp } from '../../../common/clamp';
import {
  createPdfViewerController,
  NO_MATCHES,
  type PdfFindRequest,
  type PdfViewerController,
} from './createPdfViewerController';

const FRESH = { pageNumber: 1, scale: 1, rotation: 0, twoPage: false, findCount: NO_MATCHES };

interface PdfPlace {
  container: RefObject<HTMLDivElement | null>;
  viewer: RefObject<HTMLDivElement | null>;
}

/**
 * Returns the state of the displayed PDF and functions for the viewer's buttons. The functions do nothing while no
 * document is open.
 */
export function usePdfView(doc: PDFDocumentProxy | null, { container, viewer }: PdfPlace) {
  const [controller, setController] = useState<PdfViewerController | null>(null);
  const [view, setView] = useState(FRESH);
  // Merges into the latest state, so several changes before the next render don't undo each other.
  const change = (part: Partial<typeof FRESH>) => setView((before) => ({ ...before, ...part }));

  useEffect(() => {
    if (!doc || !container.current || !viewer.current) return;
    const tell = (part: Partial<typeof FRESH>) => setView((before) => ({ ...before, ...part }));
    // Runs before the controller exists, so values it reports while opening the document aren't
    // overwritten by the defaults.
    setView(FRESH);
    const made = createPdfViewerController(container.current, viewer.current, {
      onPage: (pageNumber) => tell({ pageNumber }),
      onScale: (scale) => tell({ scale }),
      onFindCount: (findCount) => tell({ findCount }),
    });
    made.setDocument(doc);
    setController(made);
    return () => {
      setController(null);
      made.destroy();
    };
  }, [doc, container, viewer]);

  const numPages = doc?.numPages ?? 0;
  return {
    ...view,
    numPages,
    goToPage(wanted: number) {
      // Without pages the range 1 to numPages would be empty.
      if (numPages === 0) return;
      // With 10 pages, 3.6 becomes 4, 0 becomes 1 and 12 becomes 10.
      const pageNumber = clamp(Math.round(wanted), 1, numPages);
      controller?.goToPage(pageNumber);
      change({ pageNumber });
    },
    goToDestination: (destination: string | unknown[]) => controller?.goToDestination(destination),
    setScale: (scale: string) => controller?.setScale(scale),
    zoomIn: () => controller?.zoomIn(),
    zoomOut: () => controller?.zoomOut(),
    // The controller returns the new rotation, so without a controller the state stays as it is.
    rotate: () => controller && change({ rotation: controller.rotate() }),
    setTwoPage(twoPage: boolean) {
      controller?.setTwoPage(twoPage);
      change({ twoPage });
    },
    find: (request: PdfFindRequest) => controller?.find(request),
    closeFind() {
      controller?.closeFind();
      change({ findCount: NO_MATCHES });
    },
  };
}

export type PdfView = ReturnType<typeof usePdfView>;
