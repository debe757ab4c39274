import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { recordingControlsBounds } from '../recording/recordingTransport';
import { clearPlace } from './clearPlace';

/** What may stand in the corner as well, and finds its place beside the controls of a recording by itself. */
interface Neighbour {
  /** Null while it doesn't show. */
  bounds(): Rectangle | null;
  makeRoom(): void;
}

/** The cards in the corner of the screen that are open, the eldest first. */
const toasts = new Set<BrowserWindow>();
const neighbours = new Set<Neighbour>();

/** For a toast that was put into its corner. */
export function keepToastClear(win: BrowserWindow): void {
  toasts.add(win);
  win.once('closed', () => toasts.delete(win));
  moveToastsAside();
}

/** Each makes way for what is there already. Called when something there has come up or grown. */
export function moveToastsAside(): void {
  const taken = [recordingControlsBounds(), ...[...neighbours].map((each) => each.bounds())].filter((each) => !!each);
  for (const win of toasts) {
    const bounds = win.getBounds();
    const place = clearPlace(bounds, taken, screen.getDisplayMatching(bounds).workArea);
    if (place !== bounds) win.setBounds(place);
    taken.push(place);
  }
}

export function shareCorner(neighbour: Neighbour): () => void {
  neighbours.add(neighbour);
  return () => void neighbours.delete(neighbour);
}

export function makeRoomForControls(): void {
  for (const neighbour of neighbours) neighbour.makeRoom();
  moveToastsAside();
}
