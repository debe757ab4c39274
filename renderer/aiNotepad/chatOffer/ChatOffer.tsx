import type { Id } from '../../server/endpoints/pathParts';
import type { SuggestedChat } from '../records/sharingRecords';

interface ChatOfferProps {
  meetingId: Id;
  onPreview: (chat: SuggestedChat) => void;
  /** Rises each time that the note was sent to the suggested chat. */
  postedNonce?: number;
}

export function ChatOffer(_: ChatOfferProps) {
  return null;
}
