export interface RemindPreset {
  /** Name in the server's API. */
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
