import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { openRoomAtMessage } from '../../conversation/links/openRoomAtMessage';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { describeFailure } from '../../server/chatAdapters/failures';
import { selectThreadPanel } from '../../threads/threadsSelectors';
import { threadsActions } from '../../threads/threadsSlice';
import { listAskAiRoomAsync, openAskAiChatDraftAsync } from './openAskAiChatDraftAsync';

const TAG = '[askAiDock/use-as-reply]';

/** Opens a thread. Resolves to false when the thread could not be opened or loaded. */
const openThread =
  (roomId: number, threadRootId: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!findChatByRoomId(getState(), roomId)) {
      try {
        await dispatch(listAskAiRoomAsync(roomId));
      } catch (failure) {
        log.warn(TAG, 'room read failed', describeFailure(failure));
      }
    }
    const result = await dispatch(openRoomAtMessage({ roomId, threadRootId, logTag: TAG }));
    const panel = selectThreadPanel(getState());
    return result === 'opened' && panel?.rootServerId === threadRootId && panel.status !== 'failed';
  };

const openDraft =
  (roomId: number, text: string, isAlive: () => boolean): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    try {
      return await dispatch(openAskAiChatDraftAsync(roomId, text, isAlive));
    } catch (failure) {
      log.warn(TAG, 'draft refused', describeFailure(failure));
      return false;
    }
  };

/**
 * Copies a reply written by the assistant to the draft of the chat or thread, where the user can change and send it.
 */
export const useAnswerAsReplyAsync =
  (roomId: number, threadRootId: number | null, answer: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const text = answer.trim();
    if (!text) return;
    const stillSignedIn = whileSignedIn(getState);
    // Without `awaitView`, a user who goes on typing before the chat is open could not type at all until the next click.
    const isOpen = await awaitView(
      dispatch(threadRootId === null ? openDraft(roomId, text, stillSignedIn) : openThread(roomId, threadRootId)),
    );
    if (!stillSignedIn()) return;
    if (!isOpen) {
      showToast('ask_ai_use_as_reply_failed', 'error');
      return;
    }
    if (threadRootId === null) return;
    dispatch(threadsActions.replyFillRequested({ roomId, rootServerId: threadRootId, text }));
    dispatch(navigationSliceActions.lowerAskAiDock());
  };
