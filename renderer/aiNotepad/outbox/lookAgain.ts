import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * What was sent is looked for once more after so long. Nobody has read it, taken words out of it and sent that any sooner: what
 * is gone by then was written over, by somebody who had read the text before.
 */
export const LOOK_AGAIN_MS = 3000;
/** Notes are sent later after the last letter. */
export const LOOK_AT_NOTE_MS = 4000;

let slowest = 0;
atSessionEnd(() => {
  slowest = 0;
});

/** Tells how long it took to read something and to send it back. */
export function noteExchange(ms: number): void {
  slowest = Math.max(ms, slowest * 0.9);
}

/**
 * After how long what was sent is looked for once more: whoever had read the text before, and writes over it, has done so by
 * then. Where answers take long, theirs do too.
 */
export const lookAgainAfter = (least = LOOK_AGAIN_MS): number => Math.max(least, slowest * 1.5);
