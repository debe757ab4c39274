import { isWithin } from '../../../common/isWithin';
import { atSessionEnd, startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { loadActionItemsAsync } from './loadActionItems';

const LEAST_GAP_MS = 3000;

const readAt = new Map<string, number>();
atSessionEnd(() => readAt.clear());

/**
 * Reloads action items at most every three seconds, because a meeting changes many times while the AI writes its notes.
 */
export const refreshActionItems =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { sessionId } = getState().auth;
    const key = String(meetingId);
    const isRecent = isWithin(LEAST_GAP_MS, readAt.get(key) ?? Number.NEGATIVE_INFINITY);
    if (!sessionId || isLocalNoteId(meetingId)) return;
    const timer = `action items ${key}`;
    if (isRecent) {
      // Otherwise, the last of several quick changes would not be shown.
      startSessionTimer(timer, LEAST_GAP_MS, () => void dispatch(refreshActionItems(meetingId)));
      return;
    }
    stopSessionTimer(timer);
    readAt.set(key, Date.now());
    await dispatch(loadActionItemsAsync(sessionId, meetingId));
  };
