import { translateFormat } from '../text/translateFormat';

/** Formats the length of a meeting in hours and minutes. Null when the length is unknown. */
export function formatMeetingDuration(seconds: number | null | undefined): string | null {
  if (typeof seconds !== 'number' || !(seconds > 0)) return null;
  const minutes = Math.max(1, Math.round(seconds / 60));
  if (minutes < 60) return translateFormat('ai_notepad_duration_min', { count: minutes });
  const [hours, mins] = [Math.floor(minutes / 60), minutes % 60];
  return mins
    ? translateFormat('ai_notepad_duration_hr_min', { hours, mins })
    : translateFormat('ai_notepad_duration_hr', { count: hours });
}
