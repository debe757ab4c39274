/**
 * Turns times into clock text. The formatters first round down to whole seconds, with 0 for a
 * missing, infinite or negative time, and then split these into minutes and hours.
 */
type Seconds = number | null | undefined;

/**
 * `Number.isFinite` is false for null, undefined and NaN, so these become 0. 59.9 becomes 59.
 */
const wholeSeconds = (seconds: Seconds): number =>
  Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds as number)) : 0;
export const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Without hours, for example 5:09 or 65:09. */
export function formatMinutes(seconds: Seconds): string {
  const whole = wholeSeconds(seconds);
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
}

/** With hours if needed, for example 5:09 or 1:05:09. */
export function formatClock(seconds: Seconds): string {
  // 3909 seconds are 1 hour, 65 % 60 = 5 minutes and 9 seconds: 1:05:09.
  const whole = wholeSeconds(seconds);
  const hours = Math.floor(whole / 3600);
  return hours ? `${hours}:${twoDigits(Math.floor(whole / 60) % 60)}:${twoDigits(whole % 60)}` : formatMinutes(whole);
}

/**
 * Takes milliseconds, unlike the functions above.
 */
export const formatElapsed = (ms: number): string => formatClock(ms / 1000);
