/**
 * Defines the toast's corners and reads them from unknown values. The type and the check both
 * derive from this list.
 */
const CORNERS = ['top-left', 'top-right', 'bottom-left', 'bottom-right'] as const;
export type ToastCorner = (typeof CORNERS)[number];
export const DEFAULT_TOAST_CORNER: ToastCorner = 'top-right';

export const isToastCorner = (value: unknown): value is ToastCorner => CORNERS.some((corner) => corner === value);

/**
 * Ignores case and outer spaces: " Bottom-Left " gives "bottom-left", while 3 or "centre" gives
 * the default.
 */
export function normalizeToastCorner(value: unknown): ToastCorner {
  const wanted = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return isToastCorner(wanted) ? wanted : DEFAULT_TOAST_CORNER;
}
