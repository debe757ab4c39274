/*
 * Draws the crop frame over the image and turns mouse drags into new crop rectangles. Rectangles
 * come in and go out in image pixels, while the SVG is drawn in display pixels, so `toDisplay`
 * converts one way and the drag handler divides by the scale for the other. The parent owns the
 * rectangle and must pass the changed one back.
 */
import type { MouseEvent } from 'react';
import { type StageScale, toDisplay } from '../draw/SelectionHandles';
import type { Box, HandleName } from '../model/annotation';
import { handlePoints } from '../model/annotationBoxes';
import { cursorOfHandle } from '../model/options';
import { useWindowDrag } from '../useWindowDrag';
import { moveCropHandle, type Size } from './crop';
import styles from './ImageEditor.module.css';

interface CropOverlayProps extends StageScale {
  rect: Box;
  image: Size;
  interactive: boolean;
  /**
   * Called once per drag, before its first `onChange`. A click without movement doesn't call it.
   */
  onDragStart: () => void;
  onChange: (rect: Box) => void;
}

/** The frame and handles of a crop. Darkens what will be cut off. */
export function CropOverlay({ rect, image, interactive, onDragStart, onChange, ...scale }: CropOverlayProps) {
  const { follow } = useWindowDrag();
  // `rect` stays the one from the mouse press for the whole drag. Each move applies the total
  // distance to it, so rounding doesn't add up.
  const drag = (handle: HandleName) => (event: MouseEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const { clientX, clientY } = event;
    let isMoved = false;
    follow({
      onMove(move) {
        // At a scale of 0.5, moving the mouse by 30 display pixels moves the handle by 60 image
        // pixels.
        const [dx, dy] = [(move.clientX - clientX) / scale.scaleX, (move.clientY - clientY) / scale.scaleY];
        // Once the drag has started, a distance of 0 counts too, so the frame can return to where
        // it began.
        if (!isMoved && dx === 0 && dy === 0) return;
        if (!isMoved) onDragStart();
        isMoved = true;
        onChange(moveCropHandle(rect, handle, dx, dy, image));
      },
    });
  };
  const whole = toDisplay({ x: 0, y: 0, ...image }, scale);
  const box = toDisplay(rect, scale);
  // The second outline in the path. With the even-odd rule, the area inside both outlines stays
  // unfilled, so only the surroundings are darkened.
  const hole = `M${box.x} ${box.y}h${box.width}v${box.height}h${-box.width}z`;
  return (
    <svg className={styles.crop} width={whole.width} height={whole.height} aria-hidden="true">
      <path
        className={styles.dimmed}
        fillRule="evenodd"
        d={`M0 0h${whole.width}v${whole.height}h${-whole.width}z${hole}`}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: dragging needs a pointer */}
      <rect
        {...box}
        className={styles.cropFrame}
        data-interactive={interactive || undefined}
        onMouseDown={drag('move')}
      />
      {interactive &&
        handlePoints(box).map(([name, { x, y }]) => (
          // biome-ignore lint/a11y/noStaticElementInteractions: dragging needs a pointer
          <g key={name} className={styles.cropHandle} style={{ cursor: cursorOfHandle(name) }} onMouseDown={drag(name)}>
            <circle cx={x} cy={y} r={12} />
            <circle cx={x} cy={y} r={5} />
          </g>
        ))}
    </svg>
  );
}
