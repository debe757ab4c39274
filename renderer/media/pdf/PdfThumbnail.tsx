/*
 * Draws one page of the sidebar as a small clickable picture. An observer waits until the button's
 * canvas comes near the visible part of the list, then sets `isNear` once, which starts the
 * drawing effect. From then on, a new document, page or rotation cancels the old drawing and
 * starts another.
 */
import type { PDFDocumentProxy, RenderTask } from 'pdfjs-dist';
import { memo, useEffect, useRef, useState } from 'react';
import { log } from '../../foundation/log/log';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import styles from './PdfSidebar.module.css';

interface PdfThumbnailProps {
  doc: PDFDocumentProxy;
  page: number;
  rotation: number;
  active: boolean;
  onClick: (page: number) => void;
}

const WIDTH = 120;
const AHEAD = '400px 0px';

/** Draws a small version of a page. Returns a function that cancels the drawing. */
function drawPage(canvas: HTMLCanvasElement, { doc, page, rotation }: PdfThumbnailProps): () => void {
  // Covers the time before `drawing` exists: while `getPage` is still pending, there is no render
  // task to cancel.
  let isWanted = true;
  let drawing: RenderTask | undefined;
  const draw = async () => {
    const proxy = await doc.getPage(page);
    if (!isWanted) return;
    // The page's own rotation and the viewer's are added. For example, 270 + 180 = 450 becomes 90.
    const turned = { rotation: (proxy.rotate + rotation) % 360 };
    // Measured after turning, because a quarter turn swaps width and height.
    const { width } = proxy.getViewport({ scale: 1, ...turned });
    // A page 612 units wide gets a scale of about 0.196. With a `devicePixelRatio` of 2, this
    // doubles, and the canvas is about 240 pixels wide for a sharp picture.
    const viewport = proxy.getViewport({ scale: (WIDTH / width) * devicePixelRatio, ...turned });
    canvas.width = Math.floor(viewport.width);
    canvas.height = Math.floor(viewport.height);
    drawing = proxy.render({ canvas, viewport });
    await drawing.promise;
  };
  draw().catch((failure) => isWanted && log.warn('[PdfViewer/thumbnail]', page, failure));
  return () => {
    // Must come before `cancel`, which makes the render promise fail. That expected failure would
    // otherwise be logged as a warning.
    isWanted = false;
    drawing?.cancel();
  };
}

/** Thumbnail of one page, drawn only when it is about to scroll into view. */
export const PdfThumbnail = memo(function PdfThumbnail(props: PdfThumbnailProps) {
  const { doc, page, rotation, active, onClick } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    const element = canvas.current;
    if (!element) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        setNear(true);
        // Once near, the thumbnail stays drawn, so there is nothing more to observe.
        observer.disconnect();
      },
      { root: element.closest(`.${styles.list}`), rootMargin: AHEAD },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `active` and `onClick` don't change the drawing
  useEffect(() => {
    // The returned function is the cleanup of the effect. PDF.js refuses to render twice at once
    // on the same canvas, so the old drawing must be cancelled first.
    if (isNear && canvas.current) return drawPage(canvas.current, props);
  }, [isNear, doc, page, rotation]);
  const label = fillTemplate('pdf_viewer_page_label', { page });
  return (
    <button
      type="button"
      className={styles.thumbnail}
      title={label}
      aria-label={label}
      aria-current={active ? 'page' : undefined}
      onClick={() => onClick(page)}
    >
      <canvas ref={canvas} width={100} height={129} />
      {page}
    </button>
  );
});
