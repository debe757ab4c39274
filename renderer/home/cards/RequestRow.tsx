import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest } from '../homeSchemas';

interface RequestRowProps {
  row: DecisionRequest;
  zone: string | null;
  online: boolean;
  busy: boolean;
  tabIndex: 0 | -1;
  onDetails: () => void;
  onDecide: (verdict: Verdict) => void;
  onOpen: () => void;
}

export function RequestRow(_props: RequestRowProps) {
  return null;
}
