import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * Milliseconds until the app checks whether the server still has sent text. If not, the text is sent again. A later
 * check could restore text that was deleted on purpose.
 */
export const LOOK_AGAIN_MS = 3000;
/** For the text of notes. Longer than `LOOK_AGAIN_MS`, because this text is saved less often than an outline. */
export const LOOK_AT_NOTE_MS = 4000;

let slowest = 0;
atSessionEnd(() => {
  slowest = 0;
});

/**
 * Stores how many milliseconds it took to load and save a text, so that `lookAgainAfter` returns a longer time on a
 * slow connection.
 */
export function noteExchange(ms: number): void {
  slowest = Math.max(ms, slowest * 0.9);
}

/**
 * Returns how many milliseconds to wait before checking whether somebody has overwritten sent text on the server.
 * Longer on a slow connection.
 */
export const lookAgainAfter = (least = LOOK_AGAIN_MS): number => Math.max(least, slowest * 1.5);
