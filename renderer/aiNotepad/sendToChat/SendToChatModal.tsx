import type { Id } from '../../server/endpoints/pathParts';
import type { SuggestedChat } from '../records/sharingRecords';

export interface SendToChatModalProps {
  meetingId: Id;
  isOpen: boolean;
  /** The chat of the meeting, chosen when the dialog opens. */
  suggested?: SuggestedChat | null;
  /** Told where the note went. */
  onSent?: (roomId: number) => void;
  onClose: () => void;
}

export function SendToChatModal(_: SendToChatModalProps) {
  return null;
}
