export interface RemindPreset {
  /** As the server knows it. */
  preset: string;
  labelKey: string;
}

/** When a reminder may be due, for messages and for reminders that are put off. */
export const remindPresets: readonly RemindPreset[] = [
  'in_20_minutes',
  'in_1_hour',
  'in_3_hours',
  'tomorrow_9am',
  'next_monday_9am',
].map((preset) => ({ preset, labelKey: `chat_remind_${preset}` }));
