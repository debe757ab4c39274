import { channelsActions } from '../../channels/channelsSlice';
import { chatPanelDeleteMessages, updateChat } from '../../chats/lifecycle/chatUpdates';
import { releaseRoomRead } from '../../conversation/reading/readMarking';
import { addMessage } from '../../conversation/store/messageUpdates';
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { previewOf } from '../../realtime/messages/updateChatRow';
import { storedMessageOf } from '../../server/apiSchemas/messages';
import { isRefused, toServerRefusal } from '../../server/chatAdapters/failures';
import type { Attachment, Chat, Message } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { forgetSend, keepSend } from '../kept/keptSends';
import { chatMediaUploadCleared, type MediaUploadItem } from '../uploads/chatMediaUploadSlice';
import { showUploadFailureToast } from '../uploads/showUploadFailureToast';
import { toChatAttachment } from '../uploads/toChatAttachment';
import { cancelChatMediaUploadAsync, uploadChatMediaAsync } from '../uploads/uploadChatMediaAsync';
import { buildOptimisticCopy, type SendIdentity } from './buildOptimisticCopy';
import { dropSentFiles } from './draftActions';
import { removeFailedMsg } from './failedMessagesActions';
import { haveChat } from './haveChat';
import { rememberLastMessage } from './lastMessageBefore';
import { markSendFailed } from './markSendFailed';
import { pendingMsgsAppendMsg } from './pendingMessagesActions';
import { lookForSends } from './reconcileQueuedSends';
import { refuseAttachments } from './refuseAttachments';
import type { QuotedMessage, SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';
import { whileUnderWay } from './sendsUnderWay';
import { takeInMessage } from './takeInMessage';
import { clientUuidFor } from './takenBack';

export type { QuotedMessage, SendArguments };

const TAG = '[sendBar Actions] sendMessageAsyncTarnis';

interface Uploaded {
  /** The message with those files that it goes out with. */
  args: SendArguments;
  mediaIds: number[];
  attachments: Attachment[];
}

/** Uploads the files of a message. Null when there is nothing left to send. */
const uploadFiles =
  (args: SendArguments, identity: SendIdentity): AppThunk<Promise<Uploaded | null>> =>
  async (dispatch, getState) => {
    const { chatId, teamId, attachments: files = [], message = '' } = args;
    const stillSignedIn = whileSignedIn(getState);
    if (!chatId || !teamId) return { args, mediaIds: [], attachments: [] };
    // Until its copy stands in the chat, nothing else knows of the message.
    keepSend(args, identity, 'uploading');
    const { mediaIds, items, cancelled } = await dispatch(uploadChatMediaAsync(chatId, teamId, files));
    if (!stillSignedIn()) return null;
    const refused = items.filter(({ status }) => status === 'failed');
    if (refused.length > 0) showUploadFailureToast(refused[0]?.failReason, refused);
    if (cancelled || (mediaIds.length === 0 && !message.trim())) {
      forgetSend(identity.clientUuid, args);
      return null;
    }
    const uploaded = items.filter(({ status }) => status === 'uploaded');
    const attachments = files.filter((_file, index) => uploaded.includes(items[index] as MediaUploadItem));
    // From here on, the draft alone has the others.
    dispatch(dropSentFiles(chatId, attachments));
    return { args: { ...args, attachments }, mediaIds, attachments: uploaded.map(toChatAttachment) };
  };

/** Shows the message in its chat and in the chat list, before the server has heard of it. */
const showCopy =
  (copy: Message, args: SendArguments): AppThunk =>
  (dispatch, getState) => {
    const { id: optimisticId, chatId, clientUuid, createdAt } = copy;
    if (chatId && args.retryClientUuid) {
      // It goes to the end, as any new message.
      dispatch(removeFailedMsg(chatId, optimisticId));
      dispatch(chatPanelDeleteMessages(chatId, [optimisticId]));
    }
    dispatch(addMessage(copy));
    if (chatId) {
      dispatch(haveChat(chatId, copy.teamId));
      rememberLastMessage(getState().chats.byId.get(chatId) as Chat);
      dispatch(lateBound.getChatsActions().addMessageIdToChat(chatId, optimisticId));
      const lastMsgPreview = previewOf(getState(), copy.teamId, copy);
      dispatch(updateChat({ id: chatId, lastMsgPreview, lastMsgCreatedAt: createdAt ?? Date.now() }));
      dispatch(pendingMsgsAppendMsg(chatId, copy));
    }
    dispatch({ type: types.TARNIS_TRACK_PENDING_SEND, clientUuid, chatId, optimisticId, args });
  };

const post =
  (args: SendArguments, clientUuid: string, mediaIds: readonly number[]): AppThunk<Promise<unknown>> =>
  async (_dispatch, getState) => {
    const { teamId, message, ackType } = args;
    if (!teamId) throw new Error('teamId required');
    const answer = await chatService.sendMessage(getState().auth.sessionId, teamId, {
      body: message ?? '',
      clientUuid,
      ...(mediaIds.length > 0 && { mediaIds }),
      parentMessageId: args.parentMessageId ?? args.repliedMsg?.id ?? null,
      ackType: ackType || null,
      ...(ackType === 'T' && {
        escalateToUserId: args.escalateToUserId,
        escalateAfterMinutes: args.escalateAfterMinutes,
      }),
    });
    if (answer === undefined) throw new Error('send_no_response');
    return answer;
  };

const tellFailure =
  (failure: unknown): AppThunk =>
  (dispatch) => {
    const { code, message } = toServerRefusal(failure);
    if (code && message) {
      if (code === 'ack_not_allowed_in_channel') dispatch(channelsActions.ackRefusalSeen(message));
      dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message }));
    }
    dispatch(handleCommonErr(failure, '[sendBar action sendMessageAsyncTarnis]'));
  };

const failed =
  (failure: unknown, args: SendArguments, clientUuid: string, hasMedia: boolean): AppThunk =>
  (dispatch, getState) => {
    const text = (failure as Error | null)?.message;
    log.error(TAG, text ?? failure);
    // Only the answer was lost: the message has come back by another way.
    if (!getState().sendBar.pendingSends[clientUuid]) return;
    dispatch(markSendFailed(clientUuid, text || 'send_failed'));
    const { chatId, teamId } = args;
    if (isRefused(failure)) {
      if (hasMedia && chatId) void dispatch(cancelChatMediaUploadAsync(chatId));
    } else {
      // The files may belong to a message that others can see.
      if (hasMedia && chatId) dispatch(chatMediaUploadCleared({ chatId }));
      if (chatId && teamId) dispatch(lookForSends({ chatId, roomId: teamId }));
    }
    dispatch(tellFailure(failure));
  };

const send =
  (given: SendArguments): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { auth, peopleData } = getState();
    const { chatId, teamId, attachments = [] } = given;
    if (peopleData.peopleById.get(auth.currentUserId)?.isRestricted) {
      log.error("Restricted User. Can't send message");
      return false;
    }
    const identity = { clientUuid: given.retryClientUuid ?? clientUuidFor(given), createdAt: Date.now() };
    const { clientUuid } = identity;
    dispatch(releaseRoomRead(teamId ?? ''));
    if (attachments.length > 0 && refuseAttachments(attachments, auth.conf)) return false;

    const stillSignedIn = whileSignedIn(getState);
    // A text alone stands in the chat at once, in the same moment in which it leaves the composer.
    const textAlone: Uploaded = { args: given, mediaIds: [], attachments: [] };
    const uploaded = attachments.length > 0 ? await dispatch(uploadFiles(given, identity)) : textAlone;
    // After a sign-out there is nobody to give it back to: it waits for the next sign-in.
    if (!uploaded) return !stillSignedIn();
    const { args, mediaIds } = uploaded;
    dispatch(showCopy(buildOptimisticCopy(args, identity, uploaded.attachments), args));

    const hasMedia = mediaIds.length > 0;
    let answer: unknown;
    try {
      answer = await whileUnderWay(clientUuid, dispatch(post(args, clientUuid, mediaIds)));
    } catch (failure) {
      if (stillSignedIn()) dispatch(failed(failure, args, clientUuid, hasMedia));
      return true;
    }
    if (!stillSignedIn()) return true;
    if (hasMedia && chatId) dispatch(chatMediaUploadCleared({ chatId }));
    const message = storedMessageOf(answer);
    if (message) dispatch(takeInMessage(teamId as number, message, clientUuid));
    else if (chatId && teamId) dispatch(lookForSends({ chatId, roomId: teamId }));
    return true;
  };

/**
 * Sends a message. True once it stands in its chat, whether the server has taken it or it is marked there as failed; false
 * when nothing of it does: the caller then gives text and reply back to the person (`putBackDraft`).
 *
 * Picked files stay in the chat's draft until they are uploaded, and leave it here: those that the server didn't take
 * remain. So the caller never clears them.
 */
export const sendMessageAsyncTarnis =
  (args: SendArguments): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    try {
      return await dispatch(send(args));
    } catch (failure) {
      log.error(`${TAG} outer `, failure);
      return false;
    }
  };

export const sendMessageAsync = (args: SendArguments) => sendMessageAsyncTarnis(args);
