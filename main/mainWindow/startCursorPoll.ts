import { type Point, screen } from 'electron';
import { guarded } from '../guarded';
import { getMainWindow, sendToRenderer } from '../startup/hostState';

let timer: NodeJS.Timeout | undefined;
let lastPoint: Point | null = null;

/** Tells the page every second whether the mouse pointer moves. The page uses this to detect that the user is away. */
export function startCursorPoll(): void {
  clearInterval(timer);
  timer = setInterval(guarded('[cursorPoll]', pollCursor), 1000);
}

function pollCursor(): void {
  if (!getMainWindow()) return;
  const point = screen.getCursorScreenPoint();
  const moved = lastPoint !== null && (point.x !== lastPoint.x || point.y !== lastPoint.y);
  lastPoint = point;
  sendToRenderer(moved ? 'mousemoving' : 'mousenotmoving');
}
