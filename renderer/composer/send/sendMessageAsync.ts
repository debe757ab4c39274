import { channelsActions } from '../../channels/channelsSlice';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { releaseRoomRead } from '../../conversation/reading/unreadMarks';
import { addMessage } from '../../conversation/store/messageUpdates';
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectIsRestricted } from '../../people/selectIsRestricted';
import { previewOf } from '../../realtime/messages/updateChatRow';
import { storedMessageOf } from '../../server/apiSchemas/messages';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Attachment, Chat, Message } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { type SleepWatch, watchSleep } from '../../server/lostResponses/watchSleep';
import { hasLeftChat } from '../drafts/leftRooms';
import { saveSend } from '../unsent/savedSends';
import { chatMediaUploadCleared } from '../uploads/chatMediaUploadSlice';
import { showUploadFailureToast } from '../uploads/showUploadFailureToast';
import { toChatAttachment } from '../uploads/toChatAttachment';
import { cancelChatMediaUploadAsync, uploadChatMediaAsync } from '../uploads/uploadChatMediaAsync';
import { buildOptimisticCopy, type SendIdentity } from './buildOptimisticCopy';
import { ensureChat } from './ensureChat';
import { markSendFailed } from './markSendFailed';
import { reconcileSendsLater } from './reconcileQueuedSends';
import { refuseAttachments } from './refuseAttachments';
import { replaceSentCopy } from './replaceSentCopy';
import { rememberLastMessage } from './restoreLastMessage';
import { clientUuidFor } from './returnedMessage';
import { returnToComposer } from './returnToComposer';
import type { QuotedMessage, SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';
import { placeKeyOf } from './sendPlace';
import { whileUnderWay } from './sendsUnderWay';
import { type Turn, takeTurn } from './takeTurn';
import { withAwaitedMention } from './withAwaitedMention';
import { waitForRoom, withRoomId } from './withRoomId';

export type { QuotedMessage, SendArguments };

const TAG = '[sendBar Actions] sendMessageAsyncTarnis';

interface Uploaded {
  /** The message with the files that were uploaded, or with all its files if there is a `failure`. */
  args: SendArguments;
  mediaIds: number[];
  attachments: Attachment[];
  /** The reason why the message can't be sent. */
  failure?: unknown;
}

/**
 * Uploads the files of a message. Null when the message must not be sent now, for example because the user has
 * cancelled the upload or signed out.
 */
const uploadFiles =
  (given: SendArguments, identity: SendIdentity, sleep: SleepWatch): AppThunk<Promise<Uploaded | null>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Stores the message on this device, because a restart during the upload would otherwise lose it.
    saveSend(given, identity, 'sending');
    const asFailed = (failure: unknown): Uploaded => ({ args: given, mediaIds: [], attachments: [], failure });
    let args: SendArguments | null;
    try {
      args = await dispatch(waitForRoom(given, identity.clientUuid, sleep));
    } catch (failure) {
      return asFailed(failure);
    }
    if (!args) return null;
    const { chatId, teamId, threadRootId, attachments: files = [], message = '' } = args;
    if (!chatId || !teamId) return { args, mediaIds: [], attachments: [] };
    const uploading = uploadChatMediaAsync(identity.clientUuid, teamId, files, placeKeyOf(args));
    const { mediaIds, items, cancelled, isBroken } = await dispatch(uploading);
    const missing = items.filter(({ status }) => status === 'failed');
    if (!stillSignedIn()) return null;
    if (missing.length > 0) showUploadFailureToast(missing[0]?.failReason, missing);
    // If the connection broke, the whole message is marked as failed, so that the user can send its text and files
    // again together.
    if (!cancelled && (isBroken || sleep.hasSlept())) {
      void dispatch(cancelChatMediaUploadAsync(identity.clientUuid));
      return asFailed(new Error('upload broken off'));
    }
    if (cancelled || (mediaIds.length === 0 && !message.trim())) {
      dispatch(chatMediaUploadCleared({ chatId: identity.clientUuid }));
      return null;
    }
    const isUploaded = (_file: File, place: number) => items[place]?.status === 'uploaded';
    const unsent = files.filter((file, place) => !isUploaded(file, place));
    if (unsent.length > 0) dispatch(returnToComposer({ chatId, teamId, threadRootId, attachments: unsent }));
    const attachments = items.filter(({ status }) => status === 'uploaded').map(toChatAttachment);
    return { args: { ...args, attachments: files.filter(isUploaded) }, mediaIds, attachments };
  };

/** Shows the message in its chat and in the chat list before it is sent. A thread reply is shown only in its thread. */
const showCopy =
  (copy: Message, args: SendArguments): AppThunk =>
  (dispatch, getState) => {
    const { id: optimisticId, chatId, clientUuid, createdAt } = copy;
    const track = { type: types.TARNIS_TRACK_PENDING_SEND, clientUuid, chatId, optimisticId, args, copy };
    if (!args.threadRootId) dispatch(addMessage(copy));
    if (chatId && !args.threadRootId) {
      dispatch(ensureChat(chatId, copy.teamId));
      rememberLastMessage(getState().chats.byId.get(chatId) as Chat);
      dispatch(lateBound.getChatsActions().addMessageIdToChat(chatId, optimisticId));
      const lastMsgPreview = previewOf(getState(), copy.teamId, copy);
      dispatch(updateChat({ id: chatId, lastMsgPreview, lastMsgCreatedAt: createdAt ?? Date.now() }));
    }
    dispatch(track);
  };

const post =
  (args: SendArguments, clientUuid: string, mediaIds: readonly number[]): AppThunk<Promise<unknown>> =>
  async (_dispatch, getState) => {
    const { teamId, message, ackType, threadRootId } = args;
    if (!teamId) throw new Error('teamId required');
    const response = await chatService.sendMessage(getState().auth.sessionId, teamId, {
      body: message ?? '',
      clientUuid,
      ...(mediaIds.length > 0 && { mediaIds }),
      parentMessageId: threadRootId ?? args.parentMessageId ?? args.repliedMsg?.id ?? null,
      ...(threadRootId && { inThread: true, alsoSendToChannel: args.alsoSendToChannel === true }),
      ackType: ackType || null,
      ...(ackType === 'T' && {
        escalateToUserId: args.escalateToUserId,
        escalateAfterMinutes: args.escalateAfterMinutes,
      }),
    });
    if (response === undefined) throw new Error('send_no_response');
    return response;
  };

const showSendFailure =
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
  (failure: unknown, args: SendArguments, clientUuid: string): AppThunk =>
  (dispatch, getState) => {
    const text = (failure as Error | null)?.message;
    log.error(TAG, text ?? failure);
    // A message is no longer pending when a realtime event or the history has confirmed it, or when the user is no
    // longer in the room.
    if (!getState().sendBar.pendingSends[clientUuid]) {
      dispatch(chatMediaUploadCleared({ chatId: clientUuid }));
      return;
    }
    dispatch(markSendFailed(clientUuid, text || 'send_failed', toServerRefusal(failure).message));
    const { chatId, teamId, threadRootId } = args;
    if (outcomeOfChange(failure) !== 'unknown') void dispatch(cancelChatMediaUploadAsync(clientUuid));
    else {
      // The server may have stored the message although the request failed, so the uploaded files must not be deleted.
      dispatch(chatMediaUploadCleared({ chatId: clientUuid }));
      if (chatId && teamId) dispatch(reconcileSendsLater({ chatId, roomId: teamId }));
    }
    // For a thread reply, `markSendFailed` has already shown the error.
    if (!threadRootId) dispatch(showSendFailure(failure));
  };

/**
 * False when a file is refused, and the user is then told why. Also false when the user's account is restricted, which
 * is only logged.
 */
const canBeSent =
  ({ attachments = [] }: SendArguments): AppThunk<boolean> =>
  (_dispatch, getState) => {
    if (!selectIsRestricted(getState())) {
      return attachments.length === 0 || !refuseAttachments(attachments, getState().auth.conf);
    }
    log.error("Restricted User. Can't send message");
    return false;
  };

const send =
  (given: SendArguments, clientUuid: string, turn: Turn, sleep: SleepWatch): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { chatId, teamId, attachments = [] } = given;
    if (!dispatch(canBeSent(given))) return false;
    const identity = { clientUuid, createdAt: Date.now() };
    if (!given.threadRootId) dispatch(releaseRoomRead(teamId ?? ''));

    const stillSignedIn = whileSignedIn(getState);
    // There is no `await` for a message without files, so that it appears in the chat at the moment it leaves the
    // composer.
    const textAlone: Uploaded = { args: given, mediaIds: [], attachments: [] };
    const upload = () => turn.spend(() => dispatch(uploadFiles(given, identity, sleep)));
    const uploaded = attachments.length > 0 ? await upload() : textAlone;
    // After a sign-out, the message must not return to the composer. It is stored for the next sign-in.
    if (!uploaded) return !stillSignedIn();
    if (hasLeftChat(getState(), chatId)) {
      void dispatch(cancelChatMediaUploadAsync(clientUuid));
      return false;
    }
    const { mediaIds, failure } = uploaded;
    let { args } = uploaded;
    dispatch(showCopy(buildOptimisticCopy(args, identity, uploaded.attachments), args));
    if (failure) {
      dispatch(failed(failure, args, clientUuid));
      return true;
    }

    const isWanted = () => stillSignedIn() && getState().sendBar.pendingSends[clientUuid] !== undefined;
    let response: unknown;
    try {
      const postThere = async () => {
        args = await dispatch(withRoomId(args, clientUuid));
        args = await dispatch(withAwaitedMention(args, clientUuid));
        return turn.spend(() => dispatch(post(args, clientUuid, mediaIds)));
      };
      const sending = { tag: TAG, send: postThere, isWanted, sentAt: performance.now(), sleep };
      const posting = turn.begun.then(() => repeatUntilKnown(sending));
      response = await whileUnderWay(clientUuid, posting);
    } catch (failure) {
      if (stillSignedIn()) dispatch(failed(failure, args, clientUuid));
      return true;
    }
    if (!stillSignedIn()) return true;
    dispatch(chatMediaUploadCleared({ chatId: clientUuid }));
    const message = storedMessageOf(response);
    if (message) dispatch(replaceSentCopy(args, message, clientUuid));
    else if (chatId && args.teamId) dispatch(reconcileSendsLater({ chatId, roomId: args.teamId }));
    return true;
  };

/**
 * Sends a message to a chat or thread. Resolves to false when the message never appeared there, not even as pending.
 * The caller must then put it back into the composer.
 */
export const sendMessageAsyncTarnis =
  (args: SendArguments, clientUuid = clientUuidFor(args)): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const turn = takeTurn(placeKeyOf(args));
    const sleep = watchSleep();
    try {
      return await dispatch(send(args, clientUuid, turn, sleep));
    } catch (failure) {
      log.error(`${TAG} outer `, failure);
      return false;
    } finally {
      turn.end();
      sleep.end();
    }
  };

export const sendMessageAsync = (args: SendArguments, clientUuid?: string) => sendMessageAsyncTarnis(args, clientUuid);
