import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { watchSleep } from '../../server/lostResponses/watchSleep';
import {
  chatMediaItemCompleted,
  chatMediaItemFailed,
  chatMediaItemProgress,
  chatMediaUploadCleared,
  chatMediaUploadFinished,
  chatMediaUploadStarted,
  chatMediaXhrRegistered,
  type MediaUploadItem,
  selectUploadsOf,
} from './chatMediaUploadSlice';
import { classifyMediaUploadError } from './classifyMediaUploadError';
import { copyToDisk } from './copyToDisk';
import { measureMedia } from './measureMedia';
import { putFile } from './putFile';
import { reloadIfChanged } from './reloadIfChanged';
import { toUploadItem } from './toUploadItem';

const TAG = '[fileUpload/chatMedia]';

interface UploadOutcome {
  /** IDs of the uploaded files, in the order of the files. */
  mediaIds: number[];
  items: MediaUploadItem[];
  cancelled?: true;
  /** True when the connection broke. The remaining files were then not uploaded. */
  isBroken?: boolean;
}

type RoomId = number | string;

/** Number of cancellations, keyed by upload. A running upload stops when its number changes. */
const cancels = new Map<string, number>();
const cancelsOf = (key: string) => cancels.get(key) ?? 0;

/** The running requests, which are aborted at sign-out. */
const running = new Set<XMLHttpRequest>();
atSessionEnd(() => {
  for (const request of running) request.abort();
  running.clear();
});

const deleteOnServer =
  (roomId: RoomId, mediaId: number, occasion: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    try {
      await chatService.deleteMedia(getState().auth.sessionId ?? '', roomId, mediaId);
    } catch (failure) {
      log.error(`${TAG} deleteMedia (${occasion})`, failure);
    }
  };

interface FileRun {
  key: string;
  roomId: RoomId;
  file: File;
  item: MediaUploadItem;
  isCancelled: () => boolean;
}

/**
 * Uploads one file. Returns its media ID, null when the server refused the file or the upload was cancelled, or
 * "broken" after any other failure, for example a lost connection.
 */
const uploadFile =
  ({ key: chatId, roomId, file: attached, item, isCancelled }: FileRun): AppThunk<Promise<number | 'broken' | null>> =>
  async (dispatch, getState) => {
    const { localId, mimeType, mediaType } = item;
    const token = () => getState().auth.sessionId ?? '';
    // After a sleep, the message isn't sent any more. Without this, its file would be uploaded first.
    const sleep = watchSleep();
    const ask = <Result>(send: () => Promise<Result>) =>
      repeatUntilKnown({ tag: TAG, send, isWanted: () => !isCancelled(), isPatient: true, sleep });
    let mediaId: number | undefined;
    let copy: Awaited<ReturnType<typeof copyToDisk>> = null;
    const takeBack = async () => {
      if (mediaId) await dispatch(deleteOnServer(roomId, mediaId, 'cancelled run'));
      return null;
    };
    try {
      const file = await reloadIfChanged(attached);
      const size = await measureMedia(file);
      if (isCancelled()) return null;
      // macOS can store "ü" as two characters. Searches on the drive and on other computers wouldn't find such a name.
      const originalFilename = file.name.normalize();
      const facts = { mediaType, mimeType, originalFilename, fileSizeBytes: file.size, ...size };
      const created = await ask(() => chatService.createMedia(token(), roomId, facts));
      const id = Number(created?.media?.id) || undefined;
      mediaId = id;
      if (!id || !created?.upload_url) throw new Error('createMedia returned no media id / upload_url');
      if (isCancelled()) return await takeBack();
      copy = await copyToDisk(file, (xhr) => dispatch(chatMediaXhrRegistered({ chatId, xhr })));
      if (isCancelled()) return await takeBack();
      dispatch(chatMediaItemProgress({ chatId, localId, progress: 0, status: 'uploading' }));
      const put = () =>
        putFile({
          address: created.upload_url,
          file: copy?.file ?? file,
          contentType: mimeType,
          onStart(xhr) {
            running.add(xhr);
            xhr.addEventListener('loadend', () => running.delete(xhr));
            dispatch(chatMediaXhrRegistered({ chatId, xhr }));
          },
          onProgress: (progress) => dispatch(chatMediaItemProgress({ chatId, localId, progress })),
        });
      await put().catch(async (failure) => {
        if (!(failure instanceof TypeError)) throw failure;
        // Rejects if the upload failed because the file was changed or deleted on disk.
        await file.slice(0, 1).arrayBuffer();
        return ask(put);
      });
      dispatch(chatMediaItemProgress({ chatId, localId, progress: 100, status: 'completing' }));
      const media = await ask(() => chatService.completeMedia(token(), roomId, id));
      if (isCancelled()) return await takeBack();
      dispatch(
        chatMediaItemCompleted({
          chatId,
          localId,
          mediaId: id,
          processingStatus: media?.processing_status || 'pending',
          storageKey: created.storage_key ?? undefined,
          url: media?.url || undefined,
          thumbnailUrl: media?.thumbnail_url || undefined,
          ...size,
        }),
      );
      return id;
    } catch (failure) {
      if (isCancelled()) return takeBack();
      log.error(TAG, failure);
      const why = classifyMediaUploadError(failure);
      dispatch(chatMediaItemFailed({ chatId, localId, ...why }));
      // After a lost response, `repeatUntilKnown` sets the status of a refusal to 0. `isRefused` then misses the
      // refusal, so the reason is checked too.
      return isRefused(failure) || why.failReason !== 'network' ? null : 'broken';
    } finally {
      sleep.end();
      copy?.drop();
    }
  };

/**
 * Uploads the files of a message one after the other. A file that the server refuses is skipped, but any other failure,
 * for example a lost connection, stops the upload. `key` identifies the message, and `placeKey` the composer that shows
 * the progress.
 */
export const uploadChatMediaAsync =
  (key: string, roomId: RoomId, files: readonly File[], placeKey = key): AppThunk<Promise<UploadOutcome>> =>
  async (dispatch, getState) => {
    const items = files.map(toUploadItem);
    dispatch(chatMediaUploadStarted({ chatId: key, placeKey, roomId, items }));
    log.info(`${TAG} upload started`, { key, files: files.length });
    const cancelsBefore = cancelsOf(key);
    const stillSignedIn = whileSignedIn(getState);
    const isCancelled = () => cancelsOf(key) !== cancelsBefore || !stillSignedIn();
    const cancelled = new Promise<null>((resolve) => {
      dispatch(chatMediaXhrRegistered({ chatId: key, xhr: { abort: () => resolve(null) } }));
    });

    const mediaIds: number[] = [];
    let isBroken = false;
    for (const [index, file] of files.entries()) {
      if (isCancelled() || isBroken) break;
      const item = items[index] as MediaUploadItem;
      const uploading = dispatch(uploadFile({ key, roomId, file, item, isCancelled }));
      // After a cancellation, the message returns to the composer at once. `uploadFile` may still wait for a response, and
      // then deletes the file from the server.
      const mediaId = await Promise.race([uploading, cancelled]);
      if (mediaId === 'broken') isBroken = true;
      else if (mediaId) mediaIds.push(mediaId);
    }
    if (isCancelled()) {
      log.info(`${TAG} upload stopped by cancel`, { key });
      return { mediaIds: [], items: [], cancelled: true };
    }
    dispatch(chatMediaUploadFinished({ chatId: key }));
    log.info(`${TAG} upload finished`, { key, uploaded: mediaIds.length, files: files.length });
    return { mediaIds, items: getState().chatMediaUpload[key]?.items ?? [], isBroken };
  };

/** Cancels an upload and deletes its files from the server. */
export const cancelChatMediaUploadAsync =
  (key: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    cancels.set(key, cancelsOf(key) + 1);
    const upload = getState().chatMediaUpload[key];
    if (!upload) {
      dispatch(chatMediaUploadCleared({ chatId: key }));
      return;
    }
    for (const xhr of upload.xhrs) xhr.abort();
    // The upload is removed from the store first, so that the user can send the next message immediately. Deleting the
    // files from the server may take long.
    dispatch(chatMediaUploadCleared({ chatId: key }));
    const uploaded = upload.items.flatMap(({ mediaId }) => mediaId ?? []);
    await Promise.all(uploaded.map((mediaId) => dispatch(deleteOnServer(upload.roomId, mediaId, 'cancel'))));
    log.info(`${TAG} upload cancelled`, { key, deleted: uploaded.length });
  };

/** Cancels all uploads of a chat or thread. Their messages return to the composer. */
export const cancelUploadsOf =
  (placeKey: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    await Promise.all(
      selectUploadsOf(getState(), placeKey).map(({ chatId }) => dispatch(cancelChatMediaUploadAsync(chatId))),
    );
  };
