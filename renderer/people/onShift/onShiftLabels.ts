import { fillTemplate } from '../../foundation/text/fillTemplate';

export const onShiftCountLabel = (count: number): string => fillTemplate('chat_on_shift_now_count', { count });
export const messageAllOnShiftLabel = (count: number): string => fillTemplate('chat_on_shift_message_all', { count });
export const messageOnShiftPersonLabel = (name: string): string =>
  fillTemplate('chat_on_shift_message_person', { name });
export const tooManyOnShiftLabel = (count: number): string => fillTemplate('chat_on_shift_too_many', { count });
export const showingOnShiftLabel = (shown: number, count: number): string =>
  fillTemplate('chat_on_shift_showing', { shown, count });

/** For example "On shift now as Nurse at Ward 3". Without a role, only the location is named. */
export const onShiftResultsTitle = (role: string | null, location: string): string =>
  fillTemplate(role ? 'chat_on_shift_now_as' : 'chat_on_shift_now_at', { role, location });

/** `barredCount` is the number of people on shift whom the user may not message. */
export function nobodyOnShiftLabel(role: string | null, location: string, barredCount: number): string {
  const key = barredCount > 0 ? 'chat_on_shift_nobody_messageable' : 'chat_on_shift_nobody';
  return fillTemplate(role ? key : `${key}_at`, { role, location });
}
