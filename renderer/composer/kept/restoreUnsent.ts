/*
 * Puts stored drafts and unconfirmed messages back into the store when the application starts
 * again. `restoreUnsent` reads both for the signed-in account, gives up if the session changed
 * during the read, and then restores the drafts before the messages. What it returns tells the
 * caller which messages still have to be looked for on the server.
 */
import { chatActionTypes } from '../../chats/store/chatActionTypes';
import { addMessage } from '../../conversation/store/messageUpdates';
import { log } from '../../foundation/log/log';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { sessionNumber } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { threadsActions } from '../../threads/threadsSlice';
import { makeAttachmentPreview } from '../attachments/makeAttachmentPreview';
import { roomDraft } from '../drafts/roomDrafts';
import { buildOptimisticCopy } from '../send/buildOptimisticCopy';
import { haveChat } from '../send/haveChat';
import { markSendFailed } from '../send/markSendFailed';
import { putBackDraft, restoreToDraft } from '../send/putBackDraft';
import { sendBarActionTypes as types } from '../send/sendBarActionTypes';
import { rememberTakenBack, restoreTakenBack } from '../send/takenBack';
import { keptAccount } from './keptDb';
import { type RestoredDraft, readKeptDrafts } from './keptDrafts';
import { dropUnusedFiles } from './keptFiles';
import { replyBoxOf } from './keptReplyFiles';
import { forgetSend, type RestoredSend, readKeptSends } from './keptSends';

const restoreDraft =
  (draft: RestoredDraft): AppThunk =>
  (dispatch) => {
    const { chatId, teamId, messageBody: html, items, replyMessageBody: reply, outdated, isSaved, takenBack } = draft;
    // A key of "thread:42" gives "42", and the key of a chat gives null. For a reply box only the
    // files are handed over here, as its text is stored with the thread drafts.
    const replyBox = replyBoxOf(chatId);
    if (replyBox) {
      dispatch(threadsActions.boxFilesChanged({ draftKey: replyBox, files: items }));
      return;
    }
    if (teamId) {
      // What the server has by now is another question.
      const known = isSaved ? { saved: editorHtmlToMarkup(html).body, savedAt: 0 } : {};
      // Changes the room's record in place, before the check for an empty draft: a draft without
      // text can still carry outdated bodies. `saved` has to be in markup, because `keptDrafts`
      // compares it with the converted text of the composer.
      Object.assign(roomDraft(teamId), known, { outdated });
    }
    if (!html && items.length === 0 && !reply) return;
    dispatch(haveChat(chatId, teamId));
    if (takenBack) restoreTakenBack(chatId, takenBack);
    dispatch(restoreToDraft({ chatId, html, items, reply }));
  };

/** A message that had not come to stand in its chat goes back to the composer; any other one goes back to its place. */
const restoreSend =
  ({ clientUuid, createdAt, stage, args }: RestoredSend): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { chatId, teamId, message, attachments = [] } = args;
    if (!chatId) return;
    dispatch(haveChat(chatId, teamId));
    if (stage === 'uploading') {
      const items = await Promise.all(attachments.map(makeAttachmentPreview));
      // It may have been on its way already.
      rememberTakenBack(chatId, clientUuid, args);
      dispatch(putBackDraft({ chatId, html: markupToEditorHtml(message), items }));
      forgetSend(clientUuid, args);
      return;
    }
    // The stored `clientUuid` and `createdAt` are used again, so the message keeps its identity
    // and its time, and a later write replaces its stored row instead of adding a second one.
    const copy = buildOptimisticCopy(args, { clientUuid, createdAt });
    dispatch(addMessage(copy));
    dispatch({ type: chatActionTypes.ADD_MESSAGEID_TO_CHAT, chatId, messageId: copy.id });
    // Comes before the message may be marked as failed, which names it by `clientUuid` alone.
    dispatch({ type: types.TARNIS_TRACK_PENDING_SEND, clientUuid, chatId, optimisticId: copy.id, args });
    if (stage === 'failed') dispatch(markSendFailed(clientUuid, 'send_failed'));
  };

/**
 * Brings back what an earlier page left: drafts, and messages that were on their way. Gives those of which nobody knows
 * whether the server has them.
 */
export const restoreUnsent = (): AppThunk<Promise<string[]>> => async (dispatch) => {
  const account = keptAccount();
  if (!account) return [];
  const session = sessionNumber();
  try {
    const [drafts, sends] = await Promise.all([readKeptDrafts(account), readKeptSends(account)]);
    // The session may have ended while the database was read. Nothing has been dispatched yet, so
    // no text of the earlier session gets into the new one.
    if (sessionNumber() !== session) return [];
    for (const draft of drafts) dispatch(restoreDraft(draft));
    // One after the other, so that the messages return in the order of `readKeptSends`, oldest
    // first.
    for (const send of sends) await dispatch(restoreSend(send));
    void dropUnusedFiles();
    // With one message "failed" and one "sending", only the ID of the second is returned.
    return sends.flatMap(({ stage, clientUuid }) => (stage === 'sending' ? clientUuid : []));
  } catch (failure) {
    log.error('[composer/kept]', (failure as Error)?.message ?? failure);
    return [];
  }
};
