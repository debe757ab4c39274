import { isToastCorner, normalizeToastCorner, type ToastCorner } from '../../../../common/zozuri/toastCorners';

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface ToastPlace {
  corner: string;
  workArea: Area;
  toastW: number;
  toastH: number;
  margin?: number;
}

const TOAST_MARGIN = 16;

const finite = (value: number): number => (Number.isFinite(value) ? value : 0);
const size = (value: number): number => Math.max(finite(value), 0);

/**
 * Returns the position of the toast's top left corner. If the toast is larger than the work area, this corner is still
 * inside the work area.
 */
export function resolveToastPosition({ corner, workArea, toastW, toastH, margin }: ToastPlace): Pick<Area, 'x' | 'y'> {
  const gap = typeof margin === 'number' && margin >= 0 ? margin : TOAST_MARGIN;
  const [vertical, horizontal] = normalizeToastCorner(corner).split('-');
  const place = (start: number, length: number, toast: number, atStart: boolean) =>
    Math.round(
      atStart ? finite(start) + gap : Math.max(finite(start), finite(start) + finite(length) - size(toast) - gap),
    );
  return {
    x: place(workArea.x, workArea.width, toastW, horizontal === 'left'),
    y: place(workArea.y, workArea.height, toastH, vertical === 'top'),
  };
}

/**
 * Returns the corner for the toast from `getter`. If the getter fails or returns no valid corner, uses `fixed`, or the
 * top right corner if `fixed` is invalid too.
 */
export function resolveEffectiveToastCorner(getter: unknown, fixed: unknown): ToastCorner {
  try {
    const named: unknown = typeof getter === 'function' ? getter() : null;
    const corner = typeof named === 'string' ? named.trim().toLowerCase() : null;
    if (isToastCorner(corner)) return corner;
  } catch {
    // If `getter` throws an error, the corner in `fixed` is used.
  }
  return normalizeToastCorner(fixed);
}
