import { translator } from '../../foundation/text/translator';

/** Of a row that is put off without a choice. */
export const SNOOZE_HOURS = 4;

export const focusSnoozePresets = [
  { hours: 1, labelKey: 'home_snooze_1_hour' },
  { hours: 4, labelKey: 'home_snooze_4_hours' },
  { hours: 24, labelKey: 'home_snooze_1_day' },
  { hours: 72, labelKey: 'home_snooze_3_days' },
] as const;

const replyKeys = new Map([['maybe', 'home_rsvp_maybe']]);

/** What the button of an answer to an invitation says. */
export const replyLabel = (state: string): string => translator.__(replyKeys.get(state) ?? state);
