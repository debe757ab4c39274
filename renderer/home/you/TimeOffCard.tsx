import type { TodayActions } from '../actions/todayActions';
import type { TimeOff } from '../homeSchemas';

interface TimeOffCardProps {
  timeOff: TimeOff;
  /** Year, month and day joined by hyphens. */
  today: string;
  online: boolean;
  onRequest: TodayActions['onRequestLeave'];
  onOpenLeave: (address: string) => void;
}

export function TimeOffCard(_props: TimeOffCardProps) {
  return null;
}
