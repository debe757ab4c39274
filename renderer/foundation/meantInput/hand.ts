/** A hand that has lain so long isn't on its way any more. */
const REST_MS = 500;
/** What changes so soon after a click is its doing, also when the server had to be asked. */
const DEED_MS = 1000;

/** Where the pointer was last seen, and since when. */
const seen = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
let pressed: MouseEvent | null = null;
let didAt = Number.NEGATIVE_INFINITY;

export function noteHand({ clientX: x, clientY: y, timeStamp: at }: MouseEvent): void {
  // What moves below a resting pointer tells of moves, too.
  if (x !== seen.x || y !== seen.y) Object.assign(seen, { x, y, at });
}

export function notePress(press: MouseEvent): void {
  pressed = press;
  // It counts as a move: a row that moves before the release takes no click.
  seen.at = press.timeStamp;
}

/** Where and when the pointer went down last. */
export const lastPress = (): MouseEvent | null => pressed;

/** The person has done something that may change the order of rows. */
export function noteDeed(): void {
  didAt = performance.now();
}

/** For what moves a row though nobody has asked for that, such as a message: a click just before was about something else. */
export function rowMovesByItself(): void {
  didAt = Number.NEGATIVE_INFINITY;
}

/** Whether what changes now was done by a click or a drag. */
export const isDeed = (): boolean => performance.now() - didAt < DEED_MS;

/** Runs within the next frame in which no hand is on its way: by then the page has heard of each of its moves. */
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
