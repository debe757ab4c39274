import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { recordingControlsBounds } from '../recording/recordingTransport';
import { findFreePosition } from './findFreePosition';

/**
 * A window that toasts must not cover, such as the bar of a meeting capture. `makeRoom` moves this window aside for the
 * controls of a recording, which appear in the same corner.
 */
interface Neighbour {
  /** Null while the window is hidden. */
  bounds(): Rectangle | null;
  makeRoom(): void;
}

interface Way {
  from: Rectangle;
  to: Rectangle;
}

/**
 * The open toasts, oldest first. For a toast that was moved aside, the value contains its old and new position,
 * otherwise null.
 */
const toasts = new Map<BrowserWindow, Way | null>();
const neighbours = new Set<Neighbour>();

/** Called when a toast has opened in its corner. Moves it if it would cover another window. */
export function preventToastOverlap(win: BrowserWindow): void {
  toasts.set(win, null);
  win.once('closed', () => toasts.delete(win));
  moveToastsAside();
}

/** Called when a toast or another window in the corner has opened or grown. Moves the toasts that would overlap. */
export function moveToastsAside(): void {
  const taken = [recordingControlsBounds(), ...[...neighbours].map((each) => each.bounds())].filter((each) => !!each);
  for (const [win, way] of toasts) {
    const bounds = win.getBounds();
    const place = findFreePosition(bounds, taken, screen.getDisplayMatching(bounds).workArea);
    if (place !== bounds) {
      win.setBounds(place);
      toasts.set(win, { from: way?.from ?? bounds, to: place });
    }
    taken.push(place);
  }
}

/** Called when the quick note has closed. Moves the toasts back, except those that the user has dragged. */
export function moveToastsBack(): void {
  for (const [win, way] of toasts) {
    const bounds = win.getBounds();
    toasts.set(win, null);
    if (way?.to.x === bounds.x && way.to.y === bounds.y) win.setBounds({ ...bounds, x: way.from.x, y: way.from.y });
  }
  moveToastsAside();
}

export function registerCornerWindow(neighbour: Neighbour): () => void {
  neighbours.add(neighbour);
  return () => void neighbours.delete(neighbour);
}

export function makeRoomForControls(): void {
  for (const neighbour of neighbours) neighbour.makeRoom();
  moveToastsAside();
}
