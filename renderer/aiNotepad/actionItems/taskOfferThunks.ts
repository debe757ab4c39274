/*
 * Sends the user's answer to an offer of tasks, and tells the user how it went. Both exported
 * thunks hand their request to `answerOffer`, which shows the message, reloads the note's action
 * items and turns a failure into `false`. Callers therefore get a boolean rather than a rejection
 * when a request fails.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';
import { loadActionItemsAsync } from './loadActionItems';

/**
 * Accepts or declines the server's offer to create tasks. `answer` sends the request and returns the text of the
 * success message.
 */
const answerOffer =
  (tag: string, meetingId: Id, failedText: string, answer: () => Promise<string>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const words = await answer();
      // The server has accepted the answer, so this is still a success, but the message and the
      // reload would concern a user who has left.
      if (!stillSignedIn()) return true;
      showToast(words, 'success');
      // This load doesn't reject, so a failed reload can't turn the accepted answer into an error
      // message.
      await dispatch(loadActionItemsAsync(getState().auth.sessionId, meetingId));
      return true;
    } catch (failure) {
      log.error(`[aiNotepad/${tag}]`, failure);
      if (stillSignedIn()) showToast(failedText, 'error');
      return false;
    }
  };

export const sendOfferedTasks =
  (meetingId: Id, itemIds: readonly Id[], offeredIds: readonly Id[]): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // With nothing selected, no request is sent and no message appears.
    if (itemIds.length === 0) return false;
    return dispatch(
      answerOffer('sendOfferedTasks', meetingId, 'ai_notepad_task_offer_send_failed', async () => {
        const { sessionId } = getState().auth;
        const { message } = await sendOnce(['tasks', String(meetingId), itemIds, offeredIds], (idempotencyKey) =>
          aiNotepadService.sendOfferedTasks(sessionId, meetingId, itemIds, offeredIds, { idempotencyKey }),
        );
        // An empty message from the server is replaced too, not just a missing one.
        return message || 'ai_notepad_task_offer_sent';
      }),
    );
  };

export const dismissTaskOffer =
  (meetingId: Id, offeredIds: readonly Id[]): AppThunk<Promise<boolean>> =>
  (dispatch, getState) =>
    dispatch(
      answerOffer('dismissTaskOffer', meetingId, 'ai_notepad_task_offer_dismiss_failed', async () => {
        await aiNotepadService.dismissTaskOffer(getState().auth.sessionId, meetingId, offeredIds);
        return 'ai_notepad_task_offer_dismissed';
      }),
    );
