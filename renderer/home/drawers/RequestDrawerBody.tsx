import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest } from '../homeSchemas';

interface RequestDrawerBodyProps {
  row: DecisionRequest;
  /** The decision that waits to be confirmed. */
  step: Verdict | null;
  reason: string;
  online: boolean;
  busy: boolean;
  error: string | null;
  onReason: (reason: string) => void;
  onPress: (verdict: Verdict) => void;
  onConfirm: (verdict: Verdict) => void;
  onCancel: () => void;
}

export function RequestDrawerBody(_props: RequestDrawerBodyProps) {
  return null;
}
