/** Milliseconds without a movement after which the pointer counts as resting. */
const REST_MS = 500;
/** Milliseconds after a click in which a change counts as its result. Long enough for a request to the server. */
const DEED_MS = 1000;

/** The last position of the pointer, and the time when it got there. */
const seen = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
let pressed: MouseEvent | null = null;
let didAt = Number.NEGATIVE_INFINITY;

export function noteHand({ clientX: x, clientY: y, timeStamp: at }: MouseEvent): void {
  // Browsers also send a pointermove when elements move below a resting pointer, so this checks whether the position
  // has changed.
  if (x !== seen.x || y !== seen.y) Object.assign(seen, { x, y, at });
}

export function notePress(press: MouseEvent): void {
  pressed = press;
  // Pressing the mouse button counts as a movement of the pointer. If a row moved before the button is released, the
  // row wouldn't receive the click.
  seen.at = press.timeStamp;
}

/** Returns the event of the last press, with its place and time. Null before the first one. */
export const lastPress = (): MouseEvent | null => pressed;

/** Notes that the user has done something that may change the order of rows. */
export function noteDeed(): void {
  didAt = performance.now();
}

/**
 * Forgets the user's last click when something else changes the order of rows, such as a new message. Otherwise the
 * change would count as the user's own, and the rows would move while the user is pointing at them.
 */
export function rowMovesByItself(): void {
  didAt = Number.NEGATIVE_INFINITY;
}

/** True when a change that happens now is the result of a click or a drag. */
export const isDeed = (): boolean => performance.now() - didAt < DEED_MS;

/**
 * Runs `work` as soon as the pointer is resting. Used to move rows: if they moved earlier, the user could click the
 * wrong one. Each check waits for the next frame, because the browser has reported all movements by then. Returns a
 * function that cancels `work`.
 */
export function whenHandRests(work: () => void): () => void {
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
