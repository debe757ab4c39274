import type { TodayActions } from '../actions/todayActions';
import type { LeaveType } from '../homeSchemas';

interface LeaveRequestDialogProps {
  open: boolean;
  types: readonly LeaveType[];
  today: string;
  onClose: () => void;
  onSubmit: TodayActions['onRequestLeave'];
  onOpenLeave?: () => void;
}

export function LeaveRequestDialog(_props: LeaveRequestDialogProps) {
  return null;
}
