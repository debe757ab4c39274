import { CORNERS, DEFAULT_TOAST_CORNER, type ToastCorner } from '../../../packages/zozuri-lib/main/toast/toastPosition';

let corner: ToastCorner = DEFAULT_TOAST_CORNER;

/** The corner that all toasts of the host share. Anything but a corner is ignored. */
export function setPopupCorner(wanted: unknown): void {
  corner = CORNERS.find((each) => each === wanted) ?? corner;
}

export const getPopupCorner = (): ToastCorner => corner;
