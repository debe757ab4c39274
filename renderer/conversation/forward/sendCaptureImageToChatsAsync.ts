import { createUuid } from '../../composer/createUuid';
import { chatMediaUploadCleared } from '../../composer/uploads/chatMediaUploadSlice';
import { cancelChatMediaUploadAsync, uploadChatMediaAsync } from '../../composer/uploads/uploadChatMediaAsync';
import { platform } from '../../foundation/platform/platform';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { fileNameOf } from '../../recorder/captureFileTypes';
import { sessionTokenOf } from '../../recorder/recorderChecks';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { chatService } from '../../server/chatService/chatService';
import { nothingSent, type SendResult, sendToRooms } from './sendToRooms';

const TAG = '[messageActions/send-to-chat]';

class NotUploadedError extends Error {}

/** Posts the picture as a message of one room. What was uploaded for a message that fails is taken back. */
const sendPicture =
  (file: File, roomId: number, body: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const key = `send-to-chat:${createUuid()}`;
    try {
      const { mediaIds } = await dispatch(uploadChatMediaAsync(key, roomId, [file]));
      if (mediaIds.length === 0) throw new NotUploadedError();
      const message = { body, clientUuid: createUuid(), mediaIds };
      if (!(await chatService.sendMessage(sessionTokenOf(getState), roomId, message))) throw new Error('no answer');
      dispatch(chatMediaUploadCleared({ chatId: key }));
    } catch (failure) {
      await dispatch(cancelChatMediaUploadAsync(key));
      throw failure;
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
    if (!image) return nothingSent(translator.__('chat_send_image_unreadable'));
    const file = new File([image.bytes], fileNameOf(savedPath), { type: image.contentType });
    return sendToRooms(TAG, roomIds, (roomId) => dispatch(sendPicture(file, roomId, body)), reasonOf);
  };
