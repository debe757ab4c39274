/*
 * Fetches the suggested chat of a meeting into the store, with at most one request per meeting at
 * a time. A call first joins a load that is already running, then looks for an earlier answer in
 * the store, and only then asks the server. The status in the store decides about later calls: a
 * failed load may be repeated, a finished one isn't.
 */
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { suggestedChatLoaded, suggestedChatLoadFailed, suggestedChatLoadStarted } from '../aiNotepadSlice';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { aiNotepadService } from '../service/aiNotepadService';

/**
 * Keyed by the ID as a string, so that 5 and "5" are the same meeting.
 */
const running = new Map<string, Promise<void>>();
atSessionEnd(() => running.clear());

const load =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(suggestedChatLoadStarted({ meetingId }));
    try {
      const chat = await aiNotepadService.getSuggestedChat(getState().auth.sessionId, meetingId);
      if (stillSignedIn()) dispatch(suggestedChatLoaded({ meetingId, chat }));
    } catch (failure) {
      log.warn('[aiNotepad/suggestedChat]', failure);
      if (stillSignedIn()) dispatch(suggestedChatLoadFailed({ meetingId }));
    }
  };

/** Loads the chat in which the attendees of a meeting talk. Loads it again only after a failure. */
export const loadSuggestedChatAsync =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const key = String(meetingId);
    const shared = running.get(key);
    if (shared) return shared;
    const { aiNotepad, auth } = getState();
    const known = aiNotepad.suggestedChatByMeeting[key];
    if ((known && known.status !== 'failed') || !auth.sessionId || isLocalNoteId(meetingId)) return;
    const loading = dispatch(load(meetingId)).finally(() => {
      // After the session has ended and the map was emptied, a new load may be registered under
      // the same key. The old load must not remove that one when it finishes.
      if (running.get(key) === loading) running.delete(key);
    });
    running.set(key, loading);
    return loading;
  };
