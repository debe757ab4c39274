/*
 * Recognises system messages and loads their text again when the pushed wording doesn't suit the
 * reader. Events for the same message share one request through a map of promises. The loaded text
 * goes into a second map, where it can be looked up without waiting, and also into the stored
 * message and, if that message is the chat's last one, the preview. Both maps are limited in size
 * and are emptied when the session ends, because the texts depend on the user.
 */
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { updateMessage } from '../../conversation/store/messageUpdates';
import { log } from '../../foundation/log/log';
import { findMessageKeyByServerId } from '../../foundation/messageText/findMessageKeyByServerId';
import { type MentionTags, splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { describeFailure } from '../../server/chatAdapters/failures';
import { filledTextOrNull, isPayload, nonBlankOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import { readOneMessage } from '../../server/chatService/messages';
import { plainMessageText } from './plainMessageText';

export interface NoticeBody {
  body: string;
  mentionTags: MentionTags;
}

interface NoticePlace {
  chatId: string;
  roomId: string | number;
  serverId: number;
  /** The message's key in the messages store. */
  key: string;
}

const KEPT = 200;

/**
 * Requests for the text of system messages, keyed by room and message. Failed requests are kept too, so that they
 * aren't repeated.
 */
const bodyRequests = new Map<string, Promise<NoticeBody | null>>();
const bodies = new Map<string, NoticeBody>();

atSessionEnd(() => {
  bodyRequests.clear();
  bodies.clear();
});

/**
 * Deletes the key first, because setting an existing key in a Map would leave it at its old
 * position. The first key is therefore the one kept least recently, and it is dropped when a 201st
 * entry is added.
 */
function keep<Value>(map: Map<string, Value>, key: string, value: Value): void {
  map.delete(key);
  map.set(key, value);
  const [oldest] = map.keys();
  if (map.size > KEPT && oldest !== undefined) map.delete(oldest);
}

const keyOf = (roomId: string | number, serverId: number) => `${roomId}:${serverId}`;

export const isSystemNotice = ({ is_system: isSystem, system_kind: kind }: Payload): boolean =>
  isSystem === true || filledTextOrNull(kind) !== null;

export const knownNoticeBody = (roomId: string | number, serverId: number | null): NoticeBody | null =>
  (serverId && bodies.get(keyOf(roomId, serverId))) || null;

function namesPerson(params: unknown, userId: string): boolean {
  if (!isPayload(params)) return false;
  const { actor, member, members, member_ids: ids } = params;
  const people = [actor, member, ...(Array.isArray(members) ? members : [])];
  // IDs are compared as text, so 7 matches "7". A missing ID is ruled out first, since it would
  // otherwise turn into the text "null" or "undefined".
  const isPerson = (id: unknown) => id != null && String(id) === userId;
  return (
    people.some((person) => isPayload(person) && isPerson(person.id)) || (Array.isArray(ids) && ids.some(isPerson))
  );
}

/**
 * True when the text of a system message must be loaded for this user. The pushed text is in English, and names the
 * user instead of saying "you".
 */
function needsSystemNoticeReread(payload: Payload, { auth, common }: RootState): boolean {
  const userId = String(auth.currentUserId);
  // Without a kind, neither language nor names are checked: the text is loaded only if the
  // message's user is the reader.
  if (!filledTextOrNull(payload.system_kind)) return String(payload.user_id) === userId;
  const language = common.appLanguage || translator.language;
  // "en", "en-GB" and "EN_us" count as English, and so does a missing language. With "de", the
  // text is loaded whoever is named.
  return !/^(?:en(?:[-_].*)?)?$/i.test(language ?? '') || namesPerson(payload.system_params, userId);
}

const applySystemNoticeBody =
  ({ chatId, roomId, serverId, key }: NoticePlace, { body, mentionTags }: NoticeBody): AppThunk =>
  (dispatch, getState) => {
    const state = getState();
    const chat = findChatByRoomId(state, roomId);
    if (chat?.id !== chatId) return;
    // The message may have received another key while the request was running, so it is looked up
    // by its server ID first.
    const stored = findMessageKeyByServerId(state, chatId, serverId) ?? key;
    dispatch(updateMessage({ id: stored, message: body, mentionTags }));
    // The chat may still refer to the message by its earlier key, so both are compared. If another
    // message is the last one, its preview stays.
    if (chat.lastMsgId !== stored && chat.lastMsgId !== key) return;
    dispatch(
      updateChat({ id: chatId, lastMsgPreview: plainMessageText(state, roomId, { message: body, mentionTags }) }),
    );
  };

const read =
  (place: NoticePlace): AppThunk<Promise<NoticeBody | null>> =>
  async (dispatch, getState) => {
    const { roomId, serverId } = place;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const message = await readOneMessage(getState().auth.sessionId, roomId, serverId);
      const text = nonBlankOrNull(message?.body);
      // A blank text, a deleted message or a session that has ended changes nothing in the store.
      if (!text || message?.deleted_at || !stillSignedIn()) return null;
      const notice = splitMentionTags(text);
      keep(bodies, keyOf(roomId, serverId), notice);
      dispatch(applySystemNoticeBody(place, notice));
      return notice;
    } catch (failure) {
      log.info(`[tarnisRealtime/systemNotice] not re-read: ${describeFailure(failure)}`);
      // Returns null instead of rejecting, because later callers receive this same promise from
      // the map.
      return null;
    }
  };

/**
 * Loads the text of a system message that depends on the reader, for example on their language. Returns null for other
 * messages.
 */
export const rereadSystemNotice =
  (payload: Payload, place: NoticePlace): AppThunk<Promise<NoticeBody | null> | null> =>
  (dispatch, getState) => {
    const state = getState();
    // A plain null tells the caller at once that nothing will be loaded, whereas a returned
    // promise can still resolve to null.
    if (!isSystemNotice(payload) || !needsSystemNoticeReread(payload, state) || !state.auth.sessionId) return null;
    const key = keyOf(place.roomId, place.serverId);
    // If a request already exists, the place given with the first call is the one that gets
    // updated.
    const reading = bodyRequests.get(key) ?? dispatch(read(place));
    // Keeping the promise again on each use moves it to the newest end, so it is dropped later.
    keep(bodyRequests, key, reading);
    return reading;
  };
