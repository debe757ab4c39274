/*
 * Draws the overlay for one selected annotation: dashed lines, and round handles that report their
 * name when they are pressed. Line kinds get a handle at both ends, while other kinds get a box
 * with handles and, if they can be rotated, a knob above it. Annotations are stored in image
 * pixels, so their geometry is scaled to display pixels first. What a drag does is left to the
 * caller.
 */
import type { MouseEvent } from 'react';
import type { Annotation, Box, HandleName, Point } from '../model/annotation';
import { annotationBounds, handlePoints, isLineKind, isRotatable, rotationOf } from '../model/annotationBoxes';
import { rotateOffset } from '../model/editorDefaults';
import { centreOf } from '../model/geometry';
import { cursorOfHandle } from '../model/options';
import styles from './overlays.module.css';

export interface StageScale {
  /** Display pixels per image pixel. */
  scaleX: number;
  scaleY: number;
  /**
   * Image pixels per display pixel at 100% zoom, for example 2 for a screenshot of a high-resolution screen. Stroke
   * widths and font sizes are stored in display pixels.
   */
  markScale: number;
}

interface SelectionHandlesProps extends StageScale {
  annotation: Annotation;
  /** Size of the overlay in display pixels. */
  width: number;
  height: number;
  onHandleMouseDown: (handle: HandleName, event: MouseEvent) => void;
}

/**
 * The handles that remain for freehand strokes.
 */
const corners = ['nw', 'ne', 'sw', 'se'];

/**
 * Scales without an offset, so the overlay must start at the image's top left corner. With a
 * `scaleX` of 0.5, an x of 10 and a width of 100 become 5 and 50.
 */
export const toDisplay = (
  { x, y, width, height }: Box,
  { scaleX, scaleY }: Pick<StageScale, 'scaleX' | 'scaleY'>,
): Box => ({
  x: x * scaleX,
  y: y * scaleY,
  width: width * scaleX,
  height: height * scaleY,
});

export function SelectionHandles(props: SelectionHandlesProps) {
  const { annotation, width, height, scaleX, scaleY, markScale, onHandleMouseDown } = props;
  // `radius` is that of the inner circle. The grip around it reaches 4 pixels further, so 5 gives
  // 9.
  const handle = (name: HandleName, { x, y }: Point, radius = 5, cursor = cursorOfHandle(name)) => (
    // biome-ignore lint/a11y/noStaticElementInteractions: dragging needs a pointer
    <g key={name} className={styles.handle} style={{ cursor }} onMouseDown={(event) => onHandleMouseDown(name, event)}>
      <circle className={styles.grip} cx={x} cy={y} r={radius + 4} />
      <circle cx={x} cy={y} r={radius} />
    </g>
  );
  const line = (from: Point, to: Point) => (
    <g className={styles.dashes}>
      <line x1={from.x} y1={from.y} x2={to.x} y2={to.y} />
      <line x1={from.x} y1={from.y} x2={to.x} y2={to.y} />
    </g>
  );
  const stage = { className: styles.overlay, width, height };
  if (isLineKind(annotation)) {
    const [from, to] = [annotation.from, annotation.to].map(({ x, y }) => ({ x: x * scaleX, y: y * scaleY })) as [
      Point,
      Point,
    ];
    return (
      <svg aria-hidden="true" {...stage}>
        {line(from, to)}
        {handle('tail', from)}
        {handle('head', to)}
      </svg>
    );
  }
  const box = toDisplay(annotationBounds(annotation, markScale), props);
  const centre = centreOf(box);
  // The offset is added after scaling, so the knob keeps its distance from the box at any zoom.
  const knob = { x: centre.x, y: box.y - rotateOffset };
  const isFreehand = annotation.kind === 'freehand';
  const points = handlePoints(box).filter(([name]) => !isFreehand || corners.includes(name));
  // The points belong to the unrotated box. The transform of the group turns the box, its handles
  // and the knob together around the centre.
  return (
    <svg aria-hidden="true" {...stage}>
      <g transform={`rotate(${rotationOf(annotation)} ${centre.x} ${centre.y})`}>
        <g className={styles.dashes}>
          <rect {...box} />
          <rect {...box} />
        </g>
        {isRotatable(annotation) && line({ x: centre.x, y: box.y }, knob)}
        {isRotatable(annotation) && handle('rotate', knob, 6)}
        {points.map(([name, point]) => handle(name, point, 5, isFreehand ? cursorOfHandle('move') : undefined))}
      </g>
    </svg>
  );
}
