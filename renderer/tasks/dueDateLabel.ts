import { appLanguageLocale } from '../foundation/dates/formatInZone';

/** For example "Fri, Mar 13" for "2026-03-13". Empty if the year, month or day is missing or 0. */
export function dueDateLabel(dueOn: string | null): string {
  const [year, month, day] = (dueOn ?? '').split('-').map(Number);
  if (!dueOn || !year || !month || !day) return '';
  const date = new Date(year, month - 1, day);
  try {
    return date.toLocaleDateString(appLanguageLocale(), { weekday: 'short', month: 'short', day: 'numeric' });
  } catch {
    return dueOn;
  }
}
