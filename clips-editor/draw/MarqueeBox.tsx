/*
 * Draws the box that is spanned by two points, for example those of a drag, after scaling it from
 * image pixels to display pixels.
 */
import type { Point } from '../model/annotation';
import { boxFromPoints } from '../model/annotationBoxes';
import styles from './overlays.module.css';
import { type StageScale, toDisplay } from './SelectionHandles';

interface MarqueeBoxProps extends StageScale {
  start: Point;
  current: Point;
}

export function MarqueeBox({ start, current, ...scale }: MarqueeBoxProps) {
  const { x, y, width, height } = toDisplay(boxFromPoints(start, current), scale);
  return <div className={styles.marquee} style={{ left: x, top: y, width, height }} />;
}
