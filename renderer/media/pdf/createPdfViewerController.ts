import { AnnotationMode, type PDFDocumentProxy, TouchManager } from 'pdfjs-dist';
import {
  EventBus,
  LinkTarget,
  PDFFindController,
  PDFLinkService,
  PDFViewer,
  SpreadMode,
} from 'pdfjs-dist/web/pdf_viewer.mjs';
import { showAnnotationIcons } from './annotationIcons';

export interface PdfFindRequest {
  query: string;
  matchCase: boolean;
  wholeWords: boolean;
  /** True to go to the next or previous match. False to start a new search. */
  again: boolean;
  previous: boolean;
}

export interface PdfFindCount {
  current: number;
  total: number;
  pending: boolean;
}

export const NO_MATCHES: PdfFindCount = { current: 0, total: 0, pending: false };

interface ControllerEvents {
  onPage: (pageNumber: number) => void;
  onScale: (scale: number) => void;
  onFindCount: (count: PdfFindCount) => void;
}

interface FoundMatches {
  state?: number;
  matchesCount?: { current: number; total: number };
}

const FIND_PENDING = 3;
/**
 * Milliseconds after zooming with the mouse wheel or two fingers until the pages are drawn again. Until then, the old
 * drawings are only scaled.
 */
const DRAW_AFTER_MS = 400;
const WHEEL_STEP = 50;

/** Creates the scrollable pages of a PDF. Returns functions for the viewer's buttons. */
export function createPdfViewerController(container: HTMLDivElement, viewer: HTMLDivElement, events: ControllerEvents) {
  const { onPage, onScale, onFindCount } = events;
  const abort = new AbortController();
  const { signal } = abort;
  const eventBus = new EventBus();
  const linkService = new PDFLinkService({
    eventBus,
    externalLinkTarget: LinkTarget.BLANK,
    externalLinkRel: 'noopener noreferrer nofollow',
  });
  const findController = new PDFFindController({ linkService, eventBus, updateMatchesCountOnProgress: true });
  // `abortSignal` removes the PDF library's event listeners. It is missing in the library's types.
  const parts = {
    container,
    viewer,
    eventBus,
    linkService,
    findController,
    removePageBorders: true,
    // Shows forms without text fields, because a download or another program would not get what the user has typed.
    annotationMode: AnnotationMode.ENABLE,
    abortSignal: signal,
  };
  const pages = new PDFViewer(parts);
  linkService.setViewer(pages);
  const stopIcons = showAnnotationIcons(viewer);
  // Fits the pages again, unless the user has chosen a percentage.
  const fitting = new ResizeObserver(() => {
    const { currentScaleValue: scale } = pages;
    if (Number.isNaN(Number(scale))) pages.currentScaleValue = scale;
    pages.update();
  });
  // With the border box, a scrollbar that appears or disappears doesn't count as a change.
  fitting.observe(container, { box: 'border-box' });

  const onWheel = (event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    const { deltaY, deltaMode, clientX, clientY } = event;
    const around = { drawingDelay: DRAW_AFTER_MS, origin: [clientX, clientY] };
    const isFine = deltaMode === WheelEvent.DOM_DELTA_PIXEL && Math.abs(deltaY) < WHEEL_STEP;
    if (isFine) pages.updateScale({ ...around, scaleFactor: Math.exp(-deltaY / 100) });
    else if (deltaY < 0) pages.increaseScale(around);
    else pages.decreaseScale(around);
  };
  container.addEventListener('wheel', onWheel, { passive: false, signal });
  const touch = new TouchManager({
    container,
    signal,
    onPinching: ((origin: number[], previous: number, distance: number) => {
      if (previous > 0) pages.updateScale({ drawingDelay: DRAW_AFTER_MS, scaleFactor: distance / previous, origin });
    }) as never,
  });

  const listen = <Event>(name: string, hear: (event: Event) => void) => eventBus.on(name, hear as never, { signal });
  const tellMatches = ({ state, matchesCount }: FoundMatches) => {
    if (matchesCount) onFindCount({ ...matchesCount, pending: state === FIND_PENDING });
  };
  listen('pagesinit', () => {
    pages.currentScaleValue = 'auto';
  });
  listen<{ pageNumber: number }>('pagechanging', ({ pageNumber }) => onPage(pageNumber));
  listen<{ scale: number }>('scalechanging', ({ scale }) => onScale(scale));
  listen('updatefindmatchescount', tellMatches);
  listen('updatefindcontrolstate', tellMatches);

  let lastSearch = '';
  const closeFind = () => {
    lastSearch = '';
    eventBus.dispatch('findbarclose', { source: container });
  };

  return {
    setDocument(doc: PDFDocumentProxy) {
      pages.setDocument(doc);
      linkService.setDocument(doc);
    },
    goToPage(pageNumber: number) {
      linkService.page = pageNumber;
    },
    goToDestination: (destination: string | unknown[]) => void linkService.goToDestination(destination as never),
    /** "page-width", "page-fit", "page-actual", "auto" or a number. */
    setScale(scale: string) {
      pages.currentScaleValue = scale;
    },
    zoomIn: () => pages.increaseScale(),
    zoomOut: () => pages.decreaseScale(),
    rotate(): number {
      pages.pagesRotation = (pages.pagesRotation + 90) % 360;
      return pages.pagesRotation;
    },
    setTwoPage(isOn: boolean) {
      pages.spreadMode = isOn ? SpreadMode.ODD : SpreadMode.NONE;
    },
    find({ query, matchCase, wholeWords, again, previous }: PdfFindRequest) {
      if (!query) {
        closeFind();
        onFindCount(NO_MATCHES);
        return;
      }
      const search = JSON.stringify([query, matchCase, wholeWords]);
      eventBus.dispatch('find', {
        source: container,
        type: again && search === lastSearch ? 'again' : '',
        query,
        caseSensitive: matchCase,
        entireWord: wholeWords,
        highlightAll: true,
        findPrevious: previous,
        matchDiacritics: false,
      });
      lastSearch = search;
    },
    closeFind,
    destroy() {
      stopIcons();
      fitting.disconnect();
      touch.destroy();
      pages.cleanup();
      pages.setDocument(null as never);
      linkService.setDocument(null);
      abort.abort();
    },
  };
}

export type PdfViewerController = ReturnType<typeof createPdfViewerController>;
