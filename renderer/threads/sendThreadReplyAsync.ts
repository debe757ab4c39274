import { selectCurrentUserId } from '../auth/authSelectors';
import { createUuid } from '../composer/createUuid';
import { chatMediaUploadCleared } from '../composer/uploads/chatMediaUploadSlice';
import { showUploadFailureToast } from '../composer/uploads/showUploadFailureToast';
import { toChatAttachment } from '../composer/uploads/toChatAttachment';
import { uploadChatMediaAsync } from '../composer/uploads/uploadChatMediaAsync';
import { log } from '../foundation/log/log';
import { splitMentionTags } from '../foundation/messageText/mentionMarkup';
import { startSessionTimer, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { storedMessageOf } from '../server/apiSchemas/messages';
import { toServerRefusal } from '../server/chatAdapters/failures';
import type { Attachment, ThreadMessage } from '../server/chatAdapters/records';
import { toThreadMessage } from '../server/chatAdapters/threads';
import { chatService } from '../server/chatService/chatService';
import { loadThreadPanel } from './loadThreadPanel';
import { selectThreadPanel } from './threadsSelectors';
import { type ThreadPanel, threadsActions } from './threadsSlice';

/** When the thread is read again for a reply that the server has only accepted. */
export const PENDING_REPLY_CHECK_DELAYS: readonly number[] = [6000, 15_000];

/** Names the uploads of a thread's reply box. */
export const threadUploadKey = (rootServerId: number): string => `thread:${rootServerId}`;

export const setThreadAlsoSend = (alsoSend: boolean) => threadsActions.alsoSendChanged(alsoSend);

interface Reply {
  clientUuid: string;
  text: string;
  mediaIds: number[];
  attachments: Attachment[];
}

const checkPendingReply =
  (clientUuid: string, [delay, ...later] = PENDING_REPLY_CHECK_DELAYS): AppThunk =>
  (dispatch, getState) => {
    if (delay === undefined) return;
    startSessionTimer(`thread reply ${clientUuid}`, delay, async () => {
      const replies = selectThreadPanel(getState())?.replies ?? [];
      if (!replies.some((reply) => reply.pending && reply.clientUuid === clientUuid)) return;
      await dispatch(loadThreadPanel({ markRead: false }));
      dispatch(checkPendingReply(clientUuid, later));
    });
  };

/** The reply as it is shown until the server has it. */
function pendingReply(state: RootState, panel: ThreadPanel, { clientUuid, text, attachments }: Reply): ThreadMessage {
  const userId = Number(selectCurrentUserId(state));
  const person = state.peopleData.peopleById.get(userId);
  const { body, mentionTags } = splitMentionTags(text);
  return {
    id: clientUuid,
    clientUuid,
    serverId: null,
    userId,
    userName: person?.name ?? null,
    userImage: person?.photo ?? null,
    message: body,
    mentionTags,
    createdAt: Date.now(),
    isEdited: false,
    isSystemMsg: false,
    msgType: 'U',
    msgSubType: null,
    attachment: attachments[0] ?? {},
    attachments,
    threadOnly: !panel.alsoSend,
    isAiAuthor: false,
    reactions: [],
  };
}

const sendReply =
  (panel: ThreadPanel, reply: Reply): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { chatId, roomId, rootServerId, alsoSend } = panel;
    const { clientUuid, text: body, mediaIds } = reply;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(threadsActions.replyPending({ rootServerId, reply: pendingReply(getState(), panel, reply) }));
    try {
      const answer = await chatService.sendMessage(getState().auth.sessionId, roomId, {
        body,
        mediaIds,
        clientUuid,
        parentMessageId: rootServerId,
        inThread: true,
        alsoSendToChannel: alsoSend,
      });
      if (!stillSignedIn()) return true;
      dispatch(threadsActions.replySendSettled({ clientUuid, rootServerId }));
      const sent = toThreadMessage(storedMessageOf(answer), { teamId: roomId, isGroupChat: true, chatId });
      if (sent) dispatch(threadsActions.replyReceived({ rootServerId, reply: { ...sent, clientUuid } }));
      else dispatch(checkPendingReply(clientUuid));
      return true;
    } catch (failure) {
      log.warn('[threads/send]', failure);
      if (!stillSignedIn()) return false;
      const error = toServerRefusal(failure).message ?? translator.__('something_went_wrong');
      dispatch(threadsActions.replySendSettled({ clientUuid, rootServerId, error }));
      return false;
    }
  };

interface SendOptions {
  /** Called for each file that went out, or once without one. */
  onPartSent?: (part: { file: File | null }) => void;
}

/**
 * Sends a reply to the thread that is open now, even if another one is by the time its files are uploaded. Resolves to
 * whether something went out.
 */
export const sendThreadReplyAsync =
  (given: string, files: readonly File[], { onPartSent }: SendOptions = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const panel = selectThreadPanel(getState());
    const reply: Reply = { clientUuid: createUuid(), text: given.trim(), mediaIds: [], attachments: [] };
    if (!panel || (!reply.text && files.length === 0)) return false;
    const { roomId, rootServerId, alsoSend } = panel;
    let uploaded: File[] = [];

    if (files.length > 0) {
      const key = threadUploadKey(rootServerId);
      dispatch(threadsActions.replyUploadStarted({ rootServerId }));
      const { mediaIds, items, cancelled } = await dispatch(uploadChatMediaAsync(key, roomId, files));
      dispatch(chatMediaUploadCleared({ chatId: key }));
      const failed = items.filter(({ status }) => status === 'failed');
      if (failed.length > 0) showUploadFailureToast(failed[0]?.failReason, failed);
      if (cancelled || (mediaIds.length === 0 && !reply.text)) {
        dispatch(threadsActions.replySendSettled({ clientUuid: reply.clientUuid, rootServerId }));
        return false;
      }
      const taken = items.filter(({ status }) => status === 'uploaded');
      uploaded = files.filter((_file, place) => items[place]?.status === 'uploaded');
      Object.assign(reply, { mediaIds, attachments: taken.map(toChatAttachment) });
    }

    if (!(await dispatch(sendReply(panel, reply)))) return false;
    if (uploaded.length === 0) onPartSent?.({ file: null });
    for (const file of uploaded) onPartSent?.({ file });
    const isStillOpen = selectThreadPanel(getState())?.rootServerId === rootServerId;
    if (alsoSend && isStillOpen) dispatch(setThreadAlsoSend(false));
    return true;
  };
