/*
 * Sends a captured image to several chats. The image is read once, and the resulting `File` is
 * then uploaded and posted separately for each room. `sendToRooms` receives the function that does
 * this for one room, and `reasonOf`, which turns an error into words for the user.
 */
import { createUuid } from '../../composer/createUuid';
import { chatMediaUploadCleared } from '../../composer/uploads/chatMediaUploadSlice';
import { cancelChatMediaUploadAsync, uploadChatMediaAsync } from '../../composer/uploads/uploadChatMediaAsync';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { fileNameOf } from '../../recorder/captureFileTypes';
import { sessionTokenOf } from '../../recorder/recorderChecks';
import { storedMessageOf } from '../../server/apiSchemas/messages';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { requireResponse } from '../../server/requireResponse';
import { nothingSent, postOnce, type SendResult, sendToRooms } from './sendToRooms';

const TAG = '[messageActions/send-to-chat]';

/**
 * Lets `reasonOf` tell a failed upload from a failed message. It carries no text of its own.
 */
class NotUploadedError extends Error {}

interface ImageMessage {
  savedPath: string;
  file: File;
  body: string;
}

/**
 * Uploads an image and posts it in one room. If the server rejects the message, the uploaded file is deleted. If the
 * response is lost, the file stays, because the message may have arrived.
 */
const sendImage =
  ({ savedPath, file, body }: ImageMessage, roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Created anew on each call, so that `takeBack` and the cleanup in `finally` affect only this
    // upload, not one for another room or an earlier attempt.
    const key = `send-to-chat:${createUuid()}`;
    const takeBack = () => dispatch(cancelChatMediaUploadAsync(key));
    const { mediaIds } = await dispatch(uploadChatMediaAsync(key, roomId, [file]));
    if (mediaIds.length === 0) {
      await takeBack();
      throw new NotUploadedError();
    }
    try {
      // Unlike the upload key, this key is the same when the same image and text are sent to the
      // same room again.
      const response = await postOnce(['image', savedPath, roomId, body].join('\n'), async (clientUuid) => {
        const message = { body, clientUuid, mediaIds };
        return requireResponse(await chatService.sendMessage(sessionTokenOf(getState), roomId, message));
      });
      // If an earlier attempt has already posted the message, the server returns it with the file from that attempt. So
      // the new upload is deleted.
      const attached = eachOf(storedMessageOf(response)?.attachments, (each) =>
        isPayload(each) ? Number(each.id) : null,
      );
      // For example, if the new upload is 12 but the message contains only 7, then 12 is deleted.
      // A response without attachments doesn't show which file was used, so the upload is kept.
      if (attached.length > 0 && !attached.includes(mediaIds[0] as number)) await takeBack();
    } catch (failure) {
      if (isRefused(failure)) await takeBack();
      throw failure;
    } finally {
      // Runs after success and failure alike, once any `takeBack` has finished.
      dispatch(chatMediaUploadCleared({ chatId: key }));
    }
  };

function reasonOf(failure: unknown): string {
  if (failure instanceof NotUploadedError) return translator.__('chat_send_image_upload_failed');
  return toServerRefusal(failure).message ?? translator.__('recorder_send_failed');
}

export const sendCaptureImageToChatsAsync =
  (savedPath: string, roomIds: readonly number[], body = ''): AppThunk<Promise<SendResult>> =>
  async (dispatch) => {
    const image = await platform.recorderBridge.readCaptureImage(savedPath);
    // Ends before any upload, so no room receives anything.
    if (!image) return nothingSent(translator.__('chat_send_image_unreadable'));
    const file = new File([image.bytes], fileNameOf(savedPath), { type: image.contentType });
    return sendToRooms(TAG, roomIds, (roomId) => dispatch(sendImage({ savedPath, file, body }, roomId)), reasonOf);
  };
