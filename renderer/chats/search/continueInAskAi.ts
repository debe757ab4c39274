/*
 * Turns an answer from the chat search into an Ask AI conversation and opens it. The server first
 * creates the conversation from a token, and only then is the view brought up and the thread
 * loaded. Failures become a toast and a boolean that tells the caller whether trying again makes
 * sense.
 */
import { contextCleared } from '../../askAi/dock/askAiDockSlice';
import { selectAskAiDockContext } from '../../askAi/dock/dockSelectors';
import { openAskAiDockFocused } from '../../askAi/dock/openAskAiDockFocused';
import { createConversationFromChatSearch } from '../../askAi/service/conversations';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { createViewOpener } from '../../navigation/createViewOpener';
import { describeFailure } from '../../server/chatAdapters/failures';

/**
 * Opens the dock before the thread is loaded, so the user sees it at once. The loader is imported
 * only when it is needed.
 */
const openConversation =
  (conversationId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(openAskAiDockFocused());
    // The answer comes from all chats, so the next question must not only refer to the open one.
    const openChat = selectAskAiDockContext(getState());
    if (openChat) dispatch(contextCleared(openChat));
    const { resumeAskAiThreadAsync } = await import('../../askAi/loaders/threadLoaders');
    await dispatch(resumeAskAiThreadAsync(conversationId));
  };

/**
 * Continues an answer from the chat search as a conversation in Ask AI. Resolves to false if the user has to try again.
 */
export const continueInAskAi =
  (carryToken: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { auth, askAi } = getState();
    // Stops before the token is sent, so the user can try again with it once the running answer is
    // finished.
    if (askAi.status === 'streaming') {
      showToast('ask_ai_search_continue_busy', 'info');
      return false;
    }
    // Must be taken before the wait, so that it can tell afterwards whether the session has ended
    // in the meantime.
    const stillSignedIn = whileSignedIn(getState);
    const bringUp = createViewOpener(getState);
    // A rejected request becomes a result of kind "error", so the code below handles all outcomes
    // by `kind`.
    const starting = createConversationFromChatSearch(auth.sessionId, carryToken).catch((failure: unknown) => {
      log.warn('[askAiDock/continue]', 'carry-over failed', describeFailure(failure));
      return { kind: 'error' } as const;
    });
    const started = await awaitView(starting);
    // After a sign-out there is nothing to open or to try again, so this ends without a toast.
    if (!stillSignedIn()) return true;
    if (started.kind === 'ok') {
      await bringUp(translator.__('ask_ai_title'), () => dispatch(openConversation(started.conversationId)));
      return true;
    }
    const isGone = started.kind === 'gone';
    showToast(isGone ? 'ask_ai_search_continue_gone' : 'ask_ai_search_continue_failed', 'error');
    // "gone" gives true, because another try with the same token is not expected of the user.
    // Other failures give false.
    return isGone;
  };
