import { isWithin } from '../../common/isWithin';
import { log } from '../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../foundation/store/store';
import { patchMessage } from '../realtime/messages/messageChanges';
import type { Attachment, Message } from '../server/chatAdapters/records';
import { toMessage } from '../server/chatAdapters/toMessage';
import { readOneMessage } from '../server/chatService/messages';

type FileId = string | number | null | undefined;
type Owner = Pick<Message, 'attachment' | 'attachments'>;

const fileIn = ({ attachment, attachments }: Owner, fileId: FileId): Partial<Attachment> | undefined =>
  [...attachments, attachment].find(({ id }) => id && String(id) === String(fileId));

/** Finds the message to which a file belongs. Searches all loaded messages, which is slow but rarely needed. */
function messageOf({ messages, threads, teamInfo }: RootState, fileId: FileId) {
  const hasFile = (message: Owner) => fileIn(message, fileId) !== undefined;
  const { teamId, serverId } = messages.byId.rows().find(hasFile) ?? {};
  if (teamId && serverId) return { roomId: teamId, serverId };
  const reply = threads.panel?.replies.find(hasFile);
  if (threads.panel && reply?.serverId) return { roomId: threads.panel.roomId, serverId: reply.serverId };
  const listed = teamInfo.files.list.find(({ id }) => String(id) === String(fileId));
  return listed?.messageId && teamInfo.teamId
    ? { roomId: Number(teamInfo.teamId), serverId: Number(listed.messageId) }
    : null;
}

/**
 * Shortest time in milliseconds between a successful request for new addresses of a file and the next one. Prevents
 * endless retries when the new addresses fail too.
 */
const SAME_FOR_MS = 60_000;

const renewed = new Map<string, { at: number; file: Promise<Partial<Attachment> | null> }>();
atSessionEnd(() => renewed.clear());

/**
 * Requests new addresses for a file and updates its message. Needed because addresses expire after an hour or two. Null
 * when the file can't be found or the request fails.
 */
export const refreshFileAddresses =
  (fileId: FileId): AppThunk<Promise<Partial<Attachment> | null>> =>
  (dispatch, getState) => {
    const key = String(fileId);
    const known = renewed.get(key);
    if (known && isWithin(SAME_FOR_MS, known.at)) return known.file;
    const place = fileId ? messageOf(getState(), fileId) : null;
    if (!place) return Promise.resolve(null);
    const stillSignedIn = whileSignedIn(getState);
    const read = async () => {
      const payload = await readOneMessage(getState().auth.sessionId, place.roomId, place.serverId);
      const message = stillSignedIn() ? toMessage(payload) : null;
      if (!message) return null;
      const { attachment, attachments } = message;
      dispatch(patchMessage(place.roomId, place.serverId, { attachment, attachments }));
      return fileIn(message, fileId) ?? null;
    };
    const file = read().catch((failure) => {
      log.warn('[refreshFileAddresses]', (failure as Error)?.message ?? failure);
      renewed.delete(key);
      return null;
    });
    renewed.set(key, { at: Date.now(), file });
    return file;
  };
