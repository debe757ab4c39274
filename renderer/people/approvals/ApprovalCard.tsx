import type { Card } from '../../server/chatAdapters/records';

export interface ApprovalCardProps {
  card: Card;
  /** The signed-in person. */
  meId: number | null;
  /** When the message came. */
  postedAt: number | null;
  /** A decision is on its way. */
  busy: boolean;
  error: string | null;
  onDecide: (verdict: string) => void;
  /** Opens a page of the tenant's site. */
  onOpen: (path: string) => void;
}

/** What a connected app asks of the reader. */
export function ApprovalCard(_props: ApprovalCardProps) {
  return null;
}
