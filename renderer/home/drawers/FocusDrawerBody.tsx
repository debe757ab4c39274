import type { FocusItem } from '../homeSchemas';

interface FocusDrawerBodyProps {
  row: FocusItem;
  dismissing: boolean;
  reason: string;
  online: boolean;
  busy: boolean;
  error: string | null;
  onReason: (reason: string) => void;
  onOpen: (path: string) => void;
  onSnooze: (hours: number) => void;
  onStartDismiss: () => void;
  onConfirmDismiss: () => void;
  onCancel: () => void;
}

export function FocusDrawerBody(_props: FocusDrawerBodyProps) {
  return null;
}
