import type { YouAnswer } from '../homeSchemas';
import type { WeekView } from '../todayModel';

interface WeekSummaryCardProps extends WeekView {
  you: YouAnswer | null;
  onClose: () => void;
  onMessage?: (userId: number) => void;
}

export function WeekSummaryCard(_props: WeekSummaryCardProps) {
  return null;
}
