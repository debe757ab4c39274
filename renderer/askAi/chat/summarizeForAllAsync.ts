import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { summarizeRoom, summarizeThread } from '../service/chatOperations';

const ASK_AI_QUOTA_ERRORS: readonly unknown[] = ['rate_limited', 'budget_exhausted'];

/**
 * Rooms and threads for which a summary is being requested. Prevents a second request when the user opens the menu
 * again.
 */
const underWay = new Set<string>();
atSessionEnd(() => underWay.clear());

/** Asks the assistant to post a summary in a room or thread, where everyone can see it. */
export const summarizeForAllAsync =
  (roomId: number, threadRootId?: number): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const token = selectSessionId(getState());
    const place = `${roomId}:${threadRootId}`;
    if (!token || underWay.has(place)) return;
    const stillSignedIn = whileSignedIn(getState);
    underWay.add(place);
    try {
      await (threadRootId ? summarizeThread(token, roomId, threadRootId) : summarizeRoom(token, roomId));
      if (stillSignedIn()) showToast('ask_ai_summarize_started', 'success');
    } catch (failure) {
      if (!stillSignedIn()) return;
      if (ASK_AI_QUOTA_ERRORS.includes(toServerRefusal(failure).code)) {
        showToast('ask_ai_summarize_room_rate_limited', 'info');
        return;
      }
      log.error('[askAi/summarize]', failure);
      showToast('ask_ai_summarize_failed', 'error');
    } finally {
      underWay.delete(place);
    }
  };

export const summarizeThreadAsync = ({ roomId, threadRootId }: { roomId: number; threadRootId: number }) =>
  summarizeForAllAsync(roomId, threadRootId);
