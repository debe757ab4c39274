/*
 * Computes where the upload toast goes: into its corner of the primary display, then past a
 * visible zozuri toast and the recording controls if they are in the way. It moves only
 * vertically, away from the edge at which its corner lies.
 */
import { BrowserWindow, type Rectangle, screen } from 'electron';
import type { ToastCorner } from '../../../common/zozuri/toastCorners';
import { resolveToastPosition, TOAST_MARGIN } from '../../../packages/zozuri-lib/main/toast/toastPosition';
import { isZozuriToastWindow } from '../../zozuri/toastSupport';
import { recordingControlsBounds } from '../recording/recordingTransport';
import { getPopupCorner } from './popupCorner';

const TOAST_SIZE = { width: 340, height: 116 };
/** To what is in the same corner. */
const GAP = 8;

/** In its corner of the work area, but out of the way of what is there already. */
export function toastBounds(corner: ToastCorner, workArea: Rectangle, others: readonly Rectangle[]): Rectangle {
  const { width: toastW, height: toastH } = TOAST_SIZE;
  const place = resolveToastPosition({ corner, workArea, toastW, toastH, margin: TOAST_MARGIN });
  const bounds = { ...place, ...TOAST_SIZE };
  const findOther = () => others.find((each) => overlap(bounds, each));
  for (let other = findOther(); other; other = findOther()) {
    // Each move leads further from the corner, so a rectangle that was passed can't overlap again
    // and the loop ends. In a bottom corner, a rectangle at y 900 puts the toast at 900 - 116 - 8
    // = 776, with its lower edge at 892.
    bounds.y = corner.startsWith('bottom') ? other.y - toastH - GAP : other.y + other.height + GAP;
  }
  return bounds;
}

const overlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

export function placeUploadToast(): Rectangle {
  const meeting = BrowserWindow.getAllWindows().find((win) => isZozuriToastWindow(win) && win.isVisible());
  const others = [meeting?.getBounds(), recordingControlsBounds()].filter((bounds) => bounds != null);
  return toastBounds(getPopupCorner(), screen.getPrimaryDisplay().workArea, others);
}
