import type { FocusItem } from '../homeSchemas';

interface FocusCardProps {
  rows: readonly FocusItem[];
  failed: boolean;
  webPath: string | null;
  online: boolean;
  busy: boolean;
  tabIndexFor: (key: string) => 0 | -1;
  onRetry: () => void;
  onDetails: (row: FocusItem) => void;
  onOpen: (path: string) => void;
  onOpenBrowser: (path: string) => void;
  onSnooze: (row: FocusItem, hours: number) => void;
}

export function FocusCard(_props: FocusCardProps) {
  return null;
}
