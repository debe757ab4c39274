import { type PointerEvent, useState } from 'react';
import { clamp } from '../../../common/clamp';

interface Point {
  x: number;
  y: number;
}

const STEP = 0.25;
const CENTRE: Point = { x: 0, y: 0 };

/**
 * Keeps the zoom and position of an image. A zoom of 0 fits the image into the available space. 1 shows it at twice that
 * size, or at its own size if that is larger, so that the text in a long screenshot can be read. A new `imageId` resets
 * both.
 */
export function useImageZoom(imageId: string | number) {
  const [view, setView] = useState({ imageId, zoom: 0, offset: CENTRE });
  const [maxScale, setMaxScale] = useState(2);
  const [grip, setGrip] = useState<{ pointer: Point; offset: Point } | null>(null);
  const { zoom, offset } = view.imageId === imageId ? view : { zoom: 0, offset: CENTRE };

  // Each step enlarges by a similar factor. With equal steps, the first one would show a large photo at three times its
  // fitted size.
  const scaleAt = (value: number) => (1 + value) ** Math.log2(maxScale);
  const setZoom = (wanted: number) => {
    const value = clamp(wanted, 0, 1);
    // Keeps the part of the image that is in the middle of the screen there. Otherwise, a smaller image could be out of
    // sight, and too far away to be dragged back.
    const ratio = scaleAt(value) / scaleAt(zoom);
    setView({ imageId, zoom: value, offset: value > 0 ? { x: offset.x * ratio, y: offset.y * ratio } : CENTRE });
  };
  const release = () => setGrip(null);
  const move = ({ clientX, clientY, currentTarget }: PointerEvent) => {
    if (!grip || zoom === 0) return;
    const x = grip.offset.x + clientX - grip.pointer.x;
    const y = grip.offset.y + clientY - grip.pointer.y;
    const { width, height } = currentTarget.getBoundingClientRect();
    // The image can be dragged by at most half of its size, so that it never leaves the screen.
    if (Math.abs(x) <= width / 2 && Math.abs(y) <= height / 2) setView({ imageId, zoom, offset: { x, y } });
  };
  return {
    zoom,
    scale: scaleAt(zoom),
    measure({ naturalWidth, clientWidth }: HTMLImageElement) {
      setMaxScale(Math.max(2, naturalWidth / clientWidth || 0));
    },
    setZoom,
    zoomIn: () => setZoom(zoom + STEP),
    zoomOut: () => setZoom(zoom - STEP),
    fit: () => setZoom(0),
    isDragging: grip !== null && zoom > 0,
    transform: `translate3d(${offset.x}px, ${offset.y}px, 0) scale(${scaleAt(zoom)})`,
    dragging: {
      onPointerDown({ clientX, clientY, currentTarget, pointerId }: PointerEvent) {
        currentTarget.setPointerCapture(pointerId);
        setGrip({ pointer: { x: clientX, y: clientY }, offset });
      },
      onPointerMove: move,
      onPointerUp: release,
      onPointerCancel: release,
    },
  };
}
