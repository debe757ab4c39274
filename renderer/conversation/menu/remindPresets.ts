export interface RemindPreset {
  /** Name of this time in the server's API, for example "in_1_hour". */
  preset: string;
  labelKey: string;
}

/** The times that are offered for a new reminder, and when one is postponed. */
export const remindPresets: readonly RemindPreset[] = [
  'in_20_minutes',
  'in_1_hour',
  'in_3_hours',
  'tomorrow_9am',
  'next_monday_9am',
].map((preset) => ({ preset, labelKey: `chat_remind_${preset}` }));
