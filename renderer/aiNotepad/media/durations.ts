/*
 * Turns seconds into text for the sound controls, either as a clock or as translated words.
 */
import { formatMinutes } from '../../../common/formatElapsed';
import { translator } from '../../foundation/text/translator';

/** Counts minutes even beyond an hour, for example 90:05. */
export const clockDuration = formatMinutes;

const counted = (count: number, one: string, many: string) => `${count} ${translator.__(count === 1 ? one : many)}`;

/** Returns a duration in words, for screen readers. */
export function spokenDuration(seconds: number | null | undefined): string {
  // Covers null, undefined, NaN and infinity as well as negative numbers.
  if (!Number.isFinite(seconds) || (seconds as number) < 0) return translator.__('ai_notepad_time_zero_seconds');
  const whole = Math.floor(seconds as number);
  const minutes = Math.floor(whole / 60);
  const rest = counted(whole % 60, 'ai_notepad_time_second', 'ai_notepad_time_seconds');
  // 125.9 seconds become 2 minutes 5 seconds. Below one minute, only the seconds are given.
  return minutes ? `${counted(minutes, 'ai_notepad_time_minute', 'ai_notepad_time_minutes')} ${rest}` : rest;
}
