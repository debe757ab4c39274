/** Milliseconds without a movement after which the pointer counts as resting. */
const REST_MS = 500;
/**
 * Milliseconds after a click in which rows move without waiting until the pointer rests, because the click has probably
 * caused the move. Long enough for a response from the server.
 */
const DEED_MS = 1000;

/** The last position of the pointer, and the time when it got there. */
const seen = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
let pressed: MouseEvent | null = null;
let didAt = Number.NEGATIVE_INFINITY;

export function recordPointer({ clientX: x, clientY: y, timeStamp: at }: MouseEvent): void {
  // Browsers also send a pointermove when elements move below a resting pointer, so this checks whether the position
  // has changed.
  if (x !== seen.x || y !== seen.y) Object.assign(seen, { x, y, at });
}

/** `time` is in milliseconds, as returned by `performance.now()`. */
export const hasPointerMovedSince = (time: number): boolean => seen.at > time;

export function recordPress(press: MouseEvent): void {
  pressed = press;
  // A press counts as a movement of the pointer, so that no row moves away during a normal click.
  seen.at = press.timeStamp;
}

/** Returns the last `pointerdown` event, or null. */
export const lastPress = (): MouseEvent | null => pressed;

/** Called when the user has done something that can change the order of rows, such as dragging a row. */
export function recordUserAction(): void {
  didAt = performance.now();
}

/**
 * Call this when an event, such as a new message, moves a row. The row then waits until the pointer rests, even if the
 * user has just clicked something.
 */
export function recordAutomaticMove(): void {
  didAt = Number.NEGATIVE_INFINITY;
}

/** True shortly after a click or a drag. Rows then move at once, because users expect it. */
export const isUserActionRecent = (): boolean => performance.now() - didAt < DEED_MS;

/**
 * Runs `work`, which moves rows, as soon as the pointer rests, so that the user doesn't click the wrong row. Checks the
 * pointer in a new frame, because the browser has reported all its movements by then. Returns a function that cancels
 * `work`.
 */
export function whenPointerRests(work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;
  const look = () => {
    const rest = seen.at + REST_MS - performance.now();
    if (rest <= 0) work();
    else timer = setTimeout(lookSoon, rest);
  };
  const lookSoon = () => {
    frame = requestAnimationFrame(look);
  };
  lookSoon();
  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
  };
}
