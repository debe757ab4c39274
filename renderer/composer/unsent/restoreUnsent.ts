/*
 * Puts the stored drafts and unsent messages of the signed-in account back into the store.
 * `restoreUnsent` loads both together, restores the drafts, turns on the saving of drafts and then
 * adds the messages. Parked drafts take a separate path that waits for the server without holding
 * up the rest. The session number is compared after loading, so that data loaded in one session
 * doesn't end up in the next.
 */
import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { addMessage } from '../../conversation/store/messageUpdates';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { AppNav } from '../../foundation/session/AppNav';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { sessionNumber, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isRoomClosed } from '../../realtime/rooms/refreshRoom';
import { getRoomDraft } from '../../server/chatService/composerExtras';
import { retryUntilResponse } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { threadsActions } from '../../threads/threadsSlice';
import { roomDraft } from '../drafts/roomDrafts';
import { buildOptimisticCopy } from '../send/buildOptimisticCopy';
import { ensureChat } from '../send/ensureChat';
import { markSendFailed } from '../send/markSendFailed';
import { restoreReturnedMessage } from '../send/returnedMessage';
import { prependToDraft } from '../send/returnTextToDraft';
import { sendBarActionTypes as types } from '../send/sendBarActionTypes';
import { threadDraftKeyOf } from '../send/sendPlace';
import { currentAccountKey } from './composerDb';
import { deleteParkedDraft, loadSavedDrafts, type RestoredDraft, startSavingDrafts } from './savedDrafts';
import { dropUnusedFiles } from './savedFiles';
import { loadSavedSends, type RestoredSend } from './savedSends';

const restoreDraft =
  (draft: RestoredDraft): AppThunk =>
  (dispatch) => {
    const { chatId, teamId, messageBody: html, items, replyMessageBody: reply, outdated, isSaved, takenBack } = draft;
    const draftKey = threadDraftKeyOf(chatId);
    // The record belongs to a thread's reply box. Only its files are restored here, because its
    // text is stored with the thread drafts.
    if (draftKey) {
      if (takenBack) restoreReturnedMessage(chatId, takenBack);
      dispatch(threadsActions.boxFilesChanged({ draftKey, files: items }));
      return;
    }
    if (teamId) {
      // The server had this text when the draft was stored. If the server now returns another text, that one is newer
      // and replaces this draft.
      const known = isSaved ? { saved: editorHtmlToMarkup(html).body } : {};
      Object.assign(roomDraft(teamId), known, { outdated });
    }
    // Comes after the outdated drafts were handed over. A record may hold nothing else, and then
    // no chat needs to be created for it.
    if (!html && items.length === 0 && !reply) return;
    dispatch(ensureChat(chatId, teamId, draft.name));
    if (takenBack) restoreReturnedMessage(chatId, takenBack);
    dispatch(prependToDraft({ chatId, html, items, reply }));
  };

/**
 * Decides what happens to a draft that was hidden when the session expired. If the user still has access to the room,
 * deletes it, because the composer shows the server's draft. If not, moves it to the drafts view.
 */
const settleParked =
  (draft: RestoredDraft, account: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { chatId, teamId: roomId } = draft;
    // Created before the request, so that the check after it refers to the session in which the
    // request began.
    const stillSignedIn = whileSignedIn(getState);
    if (!roomId) return;
    try {
      // The returned draft isn't used. Only whether the server lets the user read it matters.
      await retryUntilResponse(async () => requireResponse(await getRoomDraft(getState().auth.sessionId, roomId)));
      await deleteParkedDraft(account, chatId);
    } catch (failure) {
      // After a sign-out, the draft must not enter the store. It remains in the database.
      if (!stillSignedIn()) return;
      dispatch(restoreDraft(draft));
      // Other failures also bring the draft back, but only a closed room is reported as deleted.
      if (isRoomClosed(failure)) dispatch(lateBound.getTarnisRealtimeActions().roomDeleted({ roomId }));
    }
  };

const restoreSend =
  ({ clientUuid, createdAt, stage, args: kept }: RestoredSend): AppThunk =>
  (dispatch) => {
    // Adds the user's ID, which is missing if the message was being scheduled before the restart.
    const args = { ...kept, fromUserId: Number(AppNav.Get().UserID) };
    const { chatId, teamId, threadRootId } = args;
    if (!chatId) return;
    dispatch(ensureChat(chatId, teamId));
    // Reuses the stored ID and time, so the copy is recognized as the same message and keeps its
    // original time.
    const copy = buildOptimisticCopy(args, { clientUuid, createdAt });
    // A reply in a thread isn't added to the chat's own messages, but it is still tracked below.
    if (!threadRootId) {
      dispatch(addMessage(copy));
      dispatch({ type: chatActionTypes.ADD_MESSAGEID_TO_CHAT, chatId, messageId: copy.id });
    }
    dispatch({ type: types.TARNIS_TRACK_PENDING_SEND, clientUuid, chatId, optimisticId: copy.id, args, copy });
    // Must follow the tracking, because the message is identified here only by its `clientUuid`.
    if (stage === 'failed') dispatch(markSendFailed(clientUuid, 'send_failed'));
  };

/** Restores the stored drafts and unsent messages. Returns the messages that may have reached the server. */
export const restoreUnsent = (): AppThunk<Promise<RestoredSend[]>> => async (dispatch) => {
  const account = currentAccountKey();
  if (!account) return [];
  const session = sessionNumber();
  try {
    const kept = [loadSavedDrafts(account), loadSavedSends(account), persistentStorage.restored()] as const;
    const [drafts, sends] = await Promise.all(kept);
    // The user may have signed out or switched accounts during loading.
    if (sessionNumber() !== session) return [];
    for (const draft of drafts) {
      if (draft.isParked) void dispatch(settleParked(draft, account));
      else dispatch(restoreDraft(draft));
    }
    // Must follow the loading of the drafts, because it immediately stores what was typed in the
    // meantime and could overwrite them.
    dispatch(startSavingDrafts());
    for (const send of sends) dispatch(restoreSend(send));
    void dropUnusedFiles();
    // Held messages are included, because the server may already have them. Failed ones are
    // already marked and need no check.
    return sends.filter(({ stage }) => stage !== 'failed');
  } catch (failure) {
    log.error('[composer/unsent]', (failure as Error)?.message ?? failure);
    // Saving starts even if loading failed. Otherwise, new drafts would not be stored for the rest
    // of the session.
    if (sessionNumber() === session) dispatch(startSavingDrafts());
    return [];
  }
};
