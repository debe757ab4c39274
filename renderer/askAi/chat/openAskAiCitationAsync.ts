import { openMessageInRoom } from '../../chats/lifecycle/openMessageInRoom';
import type { AppThunk } from '../../foundation/store/store';

interface CitedMessage {
  roomId: number;
  messageId: number;
  threadRootId?: number | null;
}

export const openAskAiCitationAsync = ({ roomId, messageId, threadRootId }: CitedMessage): AppThunk<Promise<void>> =>
  openMessageInRoom({ roomId, messageId, threadRootId });
