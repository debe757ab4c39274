import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { recordingControlsBounds } from '../recording/recordingTransport';
import { clearPlace } from './clearPlace';

/** What may stand in the corner as well, and finds its place beside the controls of a recording by itself. */
interface Neighbour {
  /** Null while it doesn't show. */
  bounds(): Rectangle | null;
  makeRoom(): void;
}

interface Way {
  from: Rectangle;
  to: Rectangle;
}

/** The cards in the corner of the screen that are open, the eldest first, and how each has made way. */
const toasts = new Map<BrowserWindow, Way | null>();
const neighbours = new Set<Neighbour>();

/** For a toast that was put into its corner. */
export function keepToastClear(win: BrowserWindow): void {
  toasts.set(win, null);
  win.once('closed', () => toasts.delete(win));
  moveToastsAside();
}

/** Each makes way for what is there already. Called when something there has come up or grown. */
export function moveToastsAside(): void {
  const taken = [recordingControlsBounds(), ...[...neighbours].map((each) => each.bounds())].filter((each) => !!each);
  for (const [win, way] of toasts) {
    const bounds = win.getBounds();
    const place = clearPlace(bounds, taken, screen.getDisplayMatching(bounds).workArea);
    if (place !== bounds) {
      win.setBounds(place);
      toasts.set(win, { from: way?.from ?? bounds, to: place });
    }
    taken.push(place);
  }
}

/** For what was there for a moment and has gone. A toast that was dragged since stays. */
export function letToastsBack(): void {
  for (const [win, way] of toasts) {
    const bounds = win.getBounds();
    toasts.set(win, null);
    if (way?.to.x === bounds.x && way.to.y === bounds.y) win.setBounds({ ...bounds, x: way.from.x, y: way.from.y });
  }
  moveToastsAside();
}

export function shareCorner(neighbour: Neighbour): () => void {
  neighbours.add(neighbour);
  return () => void neighbours.delete(neighbour);
}

export function makeRoomForControls(): void {
  for (const neighbour of neighbours) neighbour.makeRoom();
  moveToastsAside();
}
