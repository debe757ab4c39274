import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * Milliseconds after which the app checks whether sent text is still on the server. Nobody can have read and deleted it
 * on purpose by then, so missing text was overwritten by somebody who had loaded an older version.
 */
export const LOOK_AGAIN_MS = 3000;
/**
 * Like `LOOK_AGAIN_MS`, but for notes. The wait is longer, because notes are saved later after the last key press than
 * outlines.
 */
export const LOOK_AT_NOTE_MS = 4000;

let slowest = 0;
atSessionEnd(() => {
  slowest = 0;
});

/**
 * Call this with the milliseconds that it took to load a text and to save it. On a slow connection, `lookAgainAfter`
 * then returns a longer time.
 */
export function noteExchange(ms: number): void {
  slowest = Math.max(ms, slowest * 0.9);
}

/**
 * Milliseconds until the check whether sent text is still on the server. By then, anybody who had loaded the older
 * version has saved their changes. On a slow connection that takes longer.
 */
export const lookAgainAfter = (least = LOOK_AGAIN_MS): number => Math.max(least, slowest * 1.5);
