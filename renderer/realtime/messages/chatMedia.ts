/*
 * Applies the server's result for an uploaded file to the message that contains it. `changeMedia`
 * builds both handlers: each supplies only a function that turns the payload into changed
 * attachment fields, and the shared part finds the file by its media ID. The message in the store
 * is updated first, then the copy in the open thread through a `messagePatched` event. Either may
 * be absent without stopping the other.
 */
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import { isPayload, numberOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { announce } from '../featureHooks';
import { safely } from '../safely';

type MediaChange = Partial<Attachment> & { failReason?: unknown };

type WithFiles = Pick<Message, 'attachment' | 'attachments'>;
type FileTest = (file: Partial<Attachment>) => boolean;

const hasFile = ({ attachment, attachments }: WithFiles, isMedia: FileTest) =>
  [attachment, ...attachments].some(isMedia);

/**
 * Finds the message that contains a file. Starts with the newest one, because files are processed right after they were
 * sent.
 */
function findMessageKeyByMediaId(state: RootState, roomId: number | null, isMedia: FileTest): string | undefined {
  // An unknown room or a file that no message contains gives undefined, and the store update is
  // then skipped.
  return findChatByRoomId(state, roomId)?.messageIds.findLast((key) => {
    const message = state.messages.byId.get(key);
    return message !== undefined && hasFile(message, isMedia);
  });
}

/** Finds a file's message in the open thread, which has its own copies of messages. */
function findInOpenThread({ threads }: RootState, roomId: number | null, isMedia: FileTest) {
  const { panel } = threads;
  if (!panel || panel.roomId !== roomId) return undefined;
  // The root is checked after the replies and may be missing, hence the test of `message` before
  // its files are read.
  return [...panel.replies, panel.root].find((message) => message && hasFile(message, isMedia));
}

/** Creates the action for a push event that says whether the server could process a file. */
const changeMedia = (name: string, toChange: (payload: Payload) => MediaChange) =>
  safely(name, (payload: Payload): AppThunk => {
    return (dispatch, getState) => {
      const { media_id: mediaId } = payload;
      if (mediaId === undefined || mediaId === null) return;
      // IDs are compared as text, so 42 and '42' match. A file without an ID never matches.
      const isMedia = ({ id }: Partial<Attachment>) => id !== undefined && String(id) === String(mediaId);
      const roomId = numberOrNull(payload.roomId ?? payload.room_id);
      const change = toChange(payload);
      const changed = <File extends Message['attachment']>(file: File) =>
        isMedia(file) ? { ...file, ...change } : file;
      // Covers both fields, because the file may be in either. The patch replaces the whole list,
      // so it is built separately from each copy and keeps that copy's other files.
      const patchOf = ({ attachment, attachments }: WithFiles) => ({
        attachment: changed(attachment),
        attachments: attachments.map(changed),
      });
      const message = getState().messages.byId.get(findMessageKeyByMediaId(getState(), roomId, isMedia));
      if (message) dispatch(updateMessage({ id: message.id, ...patchOf(message) }));
      const copy = findInOpenThread(getState(), roomId, isMedia);
      if (!copy?.serverId || !roomId) return;
      dispatch(announce('messagePatched', { roomId, serverId: copy.serverId, patch: patchOf(copy) }));
    };
  });

/**
 * Maps the server's names to attachment fields. One name can fill several: `url` sets both
 * `downloadUrl` and `storageUrl`.
 */
const TARGETS = {
  hls_playlist_url: ['hlsPlaylistUrl'],
  playback_url: ['playbackUrl'],
  thumbnail_url: ['thumbnailUrl'],
  url: ['downloadUrl', 'storageUrl'],
  duration_seconds: ['durationSeconds'],
} as const satisfies Record<string, ReadonlyArray<keyof Attachment>>;

export const chatMediaReady = changeMedia('chatMediaReady', ({ attachment }) => {
  const file = isPayload(attachment) ? attachment : {};
  // Empty values are skipped, so they don't overwrite what the attachment has. For example, `{
  // url: 'u', thumbnail_url: '' }` gives the pairs `downloadUrl: 'u'` and `storageUrl: 'u'` only.
  const given = Object.entries(TARGETS).flatMap(([name, targets]) =>
    file[name] ? targets.map((target) => [target, file[name]]) : [],
  );
  // Null, zero and negative durations add no field, so an earlier duration stays.
  const durationMs = numberOrNull(file.duration_ms);
  return {
    processingStatus: 'ready',
    ...Object.fromEntries(given),
    ...(durationMs && durationMs > 0 && { durationMs }),
  };
});

export const chatMediaFailed = changeMedia('chatMediaFailed', ({ reason }) => ({
  processingStatus: 'failed',
  ...(reason ? { failReason: reason } : {}),
}));
