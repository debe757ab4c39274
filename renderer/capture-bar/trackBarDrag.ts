import type { SideWindowBridges } from '../../common/sideWindowBridges';

/** Pixels. A shorter movement counts as a click. */
const LEAST_MOVE = 4;

interface Actions {
  onDrag: SideWindowBridges['captureBar']['drag'];
  onClick: () => void;
}

/**
 * Moves the window when the user drags the bar, except on a button or in the text field. A CSS drag region can't be
 * used, because it would swallow clicks. Uses screen coordinates, because the page moves with the window.
 */
export function trackBarDrag(bar: HTMLElement, { onDrag, onClick }: Actions): void {
  let press: { id: number; x: number; y: number; isDragged: boolean } | null = null;

  bar.addEventListener('pointerdown', (event) => {
    const isControl = event.target instanceof Element && event.target.closest('button, input, label');
    if (event.button !== 0 || isControl) return;
    press = { id: event.pointerId, x: event.screenX, y: event.screenY, isDragged: false };
    bar.setPointerCapture?.(event.pointerId);
  });

  bar.addEventListener('pointermove', (event) => {
    if (press?.id !== event.pointerId) return;
    const [dx, dy] = [event.screenX - press.x, event.screenY - press.y];
    if (!press.isDragged && Math.abs(dx) + Math.abs(dy) < LEAST_MOVE) return;
    if (!press.isDragged) onDrag('start', 0, 0);
    press.isDragged = true;
    onDrag('move', dx, dy);
  });

  const end = (event: PointerEvent) => {
    if (press?.id !== event.pointerId) return;
    const { x, y, isDragged } = press;
    press = null;
    if (isDragged) onDrag('end', event.screenX - x, event.screenY - y);
    else if (event.type === 'pointerup') onClick();
  };
  bar.addEventListener('pointerup', end);
  bar.addEventListener('pointercancel', end);
}
