/*
 * Gives each schedule preset a text key and an icon; the `Record` types turn a preset without an
 * entry into a compile error.
 */
import { Calendar, Clock, type LucideIcon, Sun } from 'lucide-react';
import type { SchedulePreset } from './scheduleTimes';

export const schedulePresetLabels: Record<SchedulePreset, string> = {
  in_1_hour: 'chat_schedule_in_1_hour',
  tomorrow_9: 'chat_schedule_tomorrow_9',
  next_monday_9: 'chat_schedule_next_monday_9',
};

export const schedulePresetIcons: Record<SchedulePreset, LucideIcon> = {
  in_1_hour: Clock,
  tomorrow_9: Sun,
  next_monday_9: Calendar,
};
