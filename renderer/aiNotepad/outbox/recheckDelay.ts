import { atSessionEnd } from '../../foundation/session/sessionLife';

/**
 * Milliseconds until the app checks whether the server still has sent text. If not, the text is sent again. A later
 * check could restore text that was deleted on purpose.
 */
export const RECHECK_MS = 3000;
/** For the text of notes. Longer than `RECHECK_MS`, because this text is saved less often than an outline. */
export const NOTE_RECHECK_MS = 4000;

let slowest = 0;
atSessionEnd(() => {
  slowest = 0;
});

/**
 * Stores how many milliseconds it took to load and save a text, so that `recheckDelay` returns a longer time on a
 * slow connection.
 */
export function recordSaveDuration(ms: number): void {
  slowest = Math.max(ms, slowest * 0.9);
}

/**
 * Returns how many milliseconds to wait before checking whether somebody has overwritten sent text on the server.
 * Longer on a slow connection.
 */
export const recheckDelay = (least = RECHECK_MS): number => Math.max(least, slowest * 1.5);
