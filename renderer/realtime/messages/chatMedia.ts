import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import { isPayload, numberOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { safely } from '../safely';

type MediaChange = Partial<Attachment> & { failReason?: unknown };

/** Uploads are processed right after the sending: the message is among the room's latest. */
function findMessageOfMedia(state: RootState, payload: Payload, isMedia: (file: Partial<Attachment>) => boolean) {
  const keys = findChatByRoomId(state, numberOrNull(payload.roomId ?? payload.room_id))?.messageIds ?? [];
  for (const key of keys.toReversed()) {
    const message = state.messages.byId.get(key);
    if (message && [message.attachment, ...message.attachments].some(isMedia)) return message;
  }
  return undefined;
}

/** The server has made a file ready to be shown, or could not. */
const changeMedia = (name: string, toChange: (payload: Payload) => MediaChange) =>
  safely(name, (payload: Payload): AppThunk => {
    return (dispatch, getState) => {
      const { media_id: mediaId } = payload;
      if (mediaId === undefined || mediaId === null) return;
      const isMedia = ({ id }: Partial<Attachment>) => id !== undefined && String(id) === String(mediaId);
      const message = findMessageOfMedia(getState(), payload, isMedia);
      if (!message) return;
      const change = toChange(payload);
      const changed = <File extends Message['attachment']>(file: File) =>
        isMedia(file) ? { ...file, ...change } : file;
      const { id, attachment, attachments } = message;
      dispatch(updateMessage({ id, attachment: changed(attachment), attachments: attachments.map(changed) }));
    };
  });

const TARGETS = {
  hls_playlist_url: ['hlsPlaylistUrl'],
  playback_url: ['playbackUrl'],
  thumbnail_url: ['thumbnailUrl'],
  url: ['downloadUrl', 'storageUrl'],
  duration_seconds: ['durationSeconds'],
} as const satisfies Record<string, ReadonlyArray<keyof Attachment>>;

export const chatMediaReady = changeMedia('chatMediaReady', ({ attachment }) => {
  const file = isPayload(attachment) ? attachment : {};
  const given = Object.entries(TARGETS).flatMap(([name, targets]) =>
    file[name] ? targets.map((target) => [target, file[name]]) : [],
  );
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
