import type { ScheduleView } from '../todayModel';
import type { TodayPanelProps } from './TodayPanel';

/** The schedule, and below it what there is of the person and their colleagues. */
export function TodaySideColumn(_props: TodayPanelProps & { schedule: ScheduleView }) {
  return null;
}
