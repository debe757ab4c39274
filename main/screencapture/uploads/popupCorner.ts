import { DEFAULT_TOAST_CORNER, isToastCorner, type ToastCorner } from '../../../common/zozuri/toastCorners';

let corner: ToastCorner = DEFAULT_TOAST_CORNER;

/** Sets the corner of the screen in which toasts appear. Invalid values are ignored. */
export function setPopupCorner(wanted: unknown): void {
  if (isToastCorner(wanted)) corner = wanted;
}

export const getPopupCorner = (): ToastCorner => corner;
