import { openMessageInRoom } from '../../chats/lifecycle/openMessageInRoom';
import { focusComposer } from '../../composer/focus/focusComposer';
import { afterPaint } from '../../foundation/afterPaint';
import type { AppThunk } from '../../foundation/store/store';

interface CitedMessage {
  roomId: number;
  messageId: number;
  threadRootId?: number | null;
}

/** Opens the chat of a cited message. The user can then type a reply at once. */
export const openAskAiCitationAsync =
  ({ roomId, messageId, threadRootId }: CitedMessage): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { chats, navigation } = getState();
    const isOpen = chats.byId.get(navigation.selectedChatId)?.teamId === roomId && !threadRootId;
    const opening = dispatch(openMessageInRoom({ roomId, messageId, threadRootId }));
    // Only needed if the chat was already open. A newly opened chat focuses its composer itself.
    if (isOpen) afterPaint(focusComposer);
    return opening;
  };
