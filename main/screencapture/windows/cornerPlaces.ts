import type { BrowserWindow, Rectangle } from 'electron';
import { recordingControlsBounds } from '../recording/recordingTransport';
import { getPopupCorner } from '../uploads/popupCorner';

const GAP = 8;

/** The cards in the corner of the screen that are open. */
const toasts = new Set<BrowserWindow>();
/** What else may stand there, and finds its place by itself. */
const neighbours = new Set<() => void>();

const overlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

/** For a toast that was put into its corner: it covers neither another one nor the controls of a recording. */
export function keepToastClear(win: BrowserWindow): void {
  toasts.add(win);
  win.once('closed', () => toasts.delete(win));
  moveAside(win);
}

/** For one that has grown. */
export function moveToastsAside(): void {
  for (const win of toasts) moveAside(win);
}

/** `move` is called when the controls of a recording have come up. */
export function onRecordingControls(move: () => void): () => void {
  neighbours.add(move);
  return () => void neighbours.delete(move);
}

export function makeRoomForControls(): void {
  moveToastsAside();
  for (const move of neighbours) move();
}

function moveAside(win: BrowserWindow): void {
  const others = [...toasts].filter((each) => each !== win).map((each) => each.getBounds());
  const controls = recordingControlsBounds();
  if (controls) others.push(controls);
  const bounds = win.getBounds();
  const findOther = () => others.find((each) => overlap(bounds, each));
  let other = findOther();
  if (!other) return;
  const isLow = getPopupCorner().startsWith('bottom');
  for (; other; other = findOther()) bounds.y = isLow ? other.y - bounds.height - GAP : other.y + other.height + GAP;
  win.setBounds(bounds);
}
