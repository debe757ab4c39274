import { DEFAULT_TOAST_CORNER, isToastCorner, type ToastCorner } from '../../../common/zozuri/toastCorners';

let corner: ToastCorner = DEFAULT_TOAST_CORNER;

/** The corner that all toasts of the host share. Anything but a corner is ignored. */
export function setPopupCorner(wanted: unknown): void {
  if (isToastCorner(wanted)) corner = wanted;
}

export const getPopupCorner = (): ToastCorner => corner;
