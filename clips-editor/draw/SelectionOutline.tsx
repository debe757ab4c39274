/*
 * Draws boxes around several annotations, without handles. Bounds are calculated in image pixels
 * and then scaled to display pixels. The common box is drawn first, so the boxes of the single
 * annotations lie on top of it.
 */
import type { Annotation } from '../model/annotation';
import { annotationBounds } from '../model/annotationBoxes';
import { growBox } from '../model/geometry';
import { selectionBounds } from './hitTest';
import styles from './overlays.module.css';
import { type StageScale, toDisplay } from './SelectionHandles';

interface SelectionOutlineProps extends StageScale {
  annotations: readonly Annotation[];
  /** Size of the overlay in display pixels. */
  width: number;
  height: number;
}

/** Draws an outline around each selected annotation, and another one around all of them. */
export function SelectionOutline(props: SelectionOutlineProps) {
  const { annotations, width, height, markScale } = props;
  // This box is enlarged after it has been scaled, not before. So its margin is in display pixels
  // and stays the same at any zoom.
  const union = selectionBounds(annotations, markScale);
  return (
    <svg className={styles.overlay} width={width} height={height} aria-hidden="true">
      {union && <rect className={styles.union} rx={3} {...growBox(toDisplay(union, props), 3)} />}
      {annotations.map((annotation) => {
        const box = toDisplay(annotationBounds(annotation, markScale), props);
        return (
          <g key={annotation.id} className={styles.dashes}>
            <rect {...box} />
            <rect {...box} />
          </g>
        );
      })}
    </svg>
  );
}
