/*
 * Shows the line that `retentionLine` words for the given number of days, and nothing when it
 * gives no text.
 */
import { History } from 'lucide-react';
import { retentionLine } from '../../../chats/wording/historyStartLabel';
import { Strip } from './Strip';

export function RetentionNotice({ retentionDays }: { retentionDays?: number | null }) {
  const text = retentionLine(retentionDays);
  if (!text) return null;
  return (
    <Strip icon={History} role="note" className="retention-lines dm-status-line" data-testid="retention-notice">
      {text}
    </Strip>
  );
}
