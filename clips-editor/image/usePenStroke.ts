/*
 * Turns the pointer events of a canvas into one freehand line. A press starts the line and
 * captures the pointer, moves of that pointer append points, and a release, a cancel or a lost
 * capture finishes it. The handlers work on the line in a ref, while the `live` state lets the
 * caller draw it before it is finished. `onStroke` receives the result.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { editorLog } from '../editorLog';
import type { FreehandAnnotation, Point } from '../model/annotation';
import { type LineStyle, newAnnotationId } from '../model/newShapes';

interface PenOptions {
  isActive: boolean;
  isReady: boolean;
  style: LineStyle;
  toImagePoint: (event: { clientX: number; clientY: number }) => Point | null;
  onStart: () => void;
  onStroke: (stroke: FreehandAnnotation) => void;
}

export const LOG_TAG = '[screencapture/ImageEditor]';
const tell = (text: string, ...details: unknown[]) => editorLog.info(LOG_TAG, `[stroke] ${text}`, ...details);

/** Draws a freehand line with the pen. Returns the unfinished line and the canvas's pointer handlers. */
export function usePenStroke(options: PenOptions) {
  const { isActive, isReady, style, toImagePoint, onStart, onStroke } = options;
  const [live, setLive] = useState<FreehandAnnotation | null>(null);
  // Null while no line is being drawn. Several events can arrive before the next render, and a ref
  // lets each of them see the current line at once.
  const stroke = useRef<{ pointerId: number; line: FreehandAnnotation } | null>(null);

  const commit = (event: PointerEvent<HTMLCanvasElement>, reason: string) => {
    const { current } = stroke;
    if (!current || current.pointerId !== event.pointerId) return;
    // Must be cleared before the capture is released. The release causes a lostpointercapture
    // event, whose handler then finds no stroke and doesn't commit the same line twice.
    stroke.current = null;
    setLive(null);
    try {
      event.currentTarget.releasePointerCapture(event.pointerId);
    } catch {
      // Releasing the pointer fails if the browser has already released it. This error can be ignored.
    }
    const { points } = current.line;
    // A press already stores one point, so a click without movement ends with a length of 1 and
    // adds nothing to the image.
    if (points.length === 0) tell('commit skipped (no points)');
    else if (points.length < 2) tell('freehand commit skipped (too few points)');
    else {
      tell('commit freehand', { reason, points: points.length });
      onStroke({ ...current.line, points: [...points] });
    }
  };
  const end = (event: PointerEvent<HTMLCanvasElement>) => {
    if (stroke.current?.pointerId !== event.pointerId) return;
    tell('pointer end', { reason: event.type, pointerType: event.pointerType });
    commit(event, event.type);
  };

  return {
    live,
    handlers: {
      onPointerDown(event: PointerEvent<HTMLCanvasElement>) {
        // A second finger can't start another line during a stroke. With a mouse, only the main
        // button draws.
        if (!isActive || stroke.current || (event.pointerType === 'mouse' && event.button !== 0)) return;
        if (!isReady) return tell('pointerdown ignored: canvas or image not ready');
        const point = toImagePoint(event);
        const { clientX, clientY } = event;
        if (!point) return tell('pointerdown: could not map to canvas', { clientX, clientY });
        event.preventDefault();
        // With the capture, moves outside the canvas still arrive here. If it fails, the stroke
        // goes on without it.
        try {
          event.currentTarget.setPointerCapture(event.pointerId);
        } catch (error) {
          tell('setPointerCapture failed', error);
        }
        onStart();
        const line: FreehandAnnotation = {
          id: newAnnotationId(),
          kind: 'freehand',
          variant: 'pen',
          points: [point],
          ...style,
        };
        stroke.current = { pointerId: event.pointerId, line };
        setLive(line);
      },
      onPointerMove(event: PointerEvent<HTMLCanvasElement>) {
        const { current } = stroke;
        if (!current || current.pointerId !== event.pointerId) return;
        // The browser sends only one event per screen refresh. A smooth line also needs the movements in between, which
        // this event contains.
        const moves = event.nativeEvent.getCoalescedEvents?.() ?? [];
        for (const move of moves.length > 0 ? moves : [event]) {
          const point = toImagePoint(move);
          if (point) current.line.points.push(point);
        }
        // The points were added to the existing array, so a new outer object is needed. React
        // would skip the render if it got the same reference again.
        setLive({ ...current.line });
      },
      onPointerUp: end,
      onPointerCancel: end,
      onLostPointerCapture(event: PointerEvent<HTMLCanvasElement>) {
        if (stroke.current?.pointerId !== event.pointerId) return;
        tell('lostpointercapture');
        commit(event, 'lostpointercapture');
      },
    },
  };
}
