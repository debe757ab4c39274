export interface RemindPreset {
  /** Name of the reminder time in the server's API, for example "in_1_hour". */
  preset: string;
  labelKey: string;
}

/** The times that the user can choose for a new reminder, or to postpone one. */
export const remindPresets: readonly RemindPreset[] = [
  'in_20_minutes',
  'in_1_hour',
  'in_3_hours',
  'tomorrow_9am',
  'next_monday_9am',
].map((preset) => ({ preset, labelKey: `chat_remind_${preset}` }));
