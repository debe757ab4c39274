import { translator } from '../../foundation/text/translator';

/** Used when the user snoozes a row without choosing a time. */
export const SNOOZE_HOURS = 4;

export const focusSnoozePresets = [
  { hours: 1, labelKey: 'home_snooze_1_hour' },
  { hours: 4, labelKey: 'home_snooze_4_hours' },
  { hours: 24, labelKey: 'home_snooze_1_day' },
  { hours: 72, labelKey: 'home_snooze_3_days' },
] as const;

const replyKeys = new Map([['maybe', 'home_rsvp_maybe']]);

export const replyLabel = (state: string): string => translator.__(replyKeys.get(state) ?? state);
