/*
 * Holds the fixed lists of status end times, notification pauses, ready-made statuses and room
 * notification levels. Each row pairs a value with the key of its label instead of the wording, so
 * the lists stay constant whatever the language is. The `readonly` types stop callers from
 * reordering or extending these shared arrays at compile time.
 */
import { AtSign, Bell, BellOff, type LucideIcon } from 'lucide-react';
import type { NotifyLevel } from '../../server/chatAdapters/records';

export type ClearAfter = '30_minutes' | '1_hour' | '4_hours' | 'today' | 'this_week' | 'never';
export type PauseChoice = '30_minutes' | '1_hour' | '2_hours' | 'tomorrow';

export const MOST_STATUS_LETTERS = 100;

/**
 * `Value` ties a list to its union type: a misspelt value doesn't compile. A value that is added
 * to the union but forgotten in the list still does, so change both together.
 */
interface Choice<Value> {
  value: Value;
  labelKey: string;
}

/** The choices for the end of a status. The server calculates the exact time. */
export const clearAfterChoices: readonly Choice<ClearAfter>[] = [
  { value: '30_minutes', labelKey: 'chat_clear_after_30_minutes' },
  { value: '1_hour', labelKey: 'chat_clear_after_1_hour' },
  { value: '4_hours', labelKey: 'chat_clear_after_4_hours' },
  { value: 'today', labelKey: 'chat_clear_after_today' },
  { value: 'this_week', labelKey: 'chat_clear_after_this_week' },
  { value: 'never', labelKey: 'chat_clear_after_never' },
];

export const pauseChoices: readonly Choice<PauseChoice>[] = [
  { value: '30_minutes', labelKey: 'chat_pause_30_minutes' },
  { value: '1_hour', labelKey: 'chat_pause_1_hour' },
  { value: '2_hours', labelKey: 'chat_pause_2_hours' },
  { value: 'tomorrow', labelKey: 'chat_pause_until_tomorrow' },
];

interface StatusPreset {
  key: string;
  emoji: string;
  labelKey: string;
  /**
   * Uses the same union as `clearAfterChoices`, so a preset's end also has a row there. For
   * example, 'sick' gives 'today'.
   */
  clearAfter: ClearAfter;
}

export const statusPresets: readonly StatusPreset[] = [
  { key: 'meeting', emoji: '📅', labelKey: 'chat_status_preset_meeting', clearAfter: '1_hour' },
  { key: 'break', emoji: '☕', labelKey: 'chat_status_preset_break', clearAfter: '30_minutes' },
  { key: 'commuting', emoji: '🚌', labelKey: 'chat_status_preset_commuting', clearAfter: '1_hour' },
  { key: 'sick', emoji: '🤒', labelKey: 'chat_status_preset_sick', clearAfter: 'today' },
  { key: 'leave', emoji: '🌴', labelKey: 'chat_status_preset_leave', clearAfter: 'this_week' },
];

interface NotifyLevelOption {
  level: NotifyLevel;
  /**
   * The icon component itself, not a rendered element.
   */
  icon: LucideIcon;
  labelKey: string;
  hintKey: string;
}

/** The choices for a room's notifications, in menu order. */
export const notifyLevelOptions: readonly NotifyLevelOption[] = [
  { level: 'all', icon: Bell, labelKey: 'chat_notify_all', hintKey: 'chat_notify_all_hint' },
  { level: 'mentions', icon: AtSign, labelKey: 'chat_notify_mentions', hintKey: 'chat_notify_mentions_hint' },
  { level: 'none', icon: BellOff, labelKey: 'chat_notify_none', hintKey: 'chat_notify_none_hint' },
];
