import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import { atSessionEnd, selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure, isRefused, toServerRefusal } from '../../server/chatAdapters/failures';
import { isPayload, trimmedText } from '../../server/chatAdapters/valueRules';
import { deleteRoomDraft, getRoomDraft, saveRoomDraft } from '../../server/chatService/composerExtras';
import { failWhileServerDown } from '../../server/connectivity/failWhileServerDown';
import { draftHandedOff } from '../composerSlice';
import { draftHtmlOf, keepDraft } from '../kept/keptDrafts';
import { setMessageBody } from '../send/draftActions';
import { draftDigest, storeDigest, storedDigest } from './draftDigests';
import {
  type DraftChange,
  forgetRoomDrafts,
  isIdle,
  isOutdated,
  noteSaved,
  noteUnanswered,
  type RoomDraft,
  roomDraft,
} from './roomDrafts';

const SAVE_AFTER_MS = 1000;

type RoomId = number | null | undefined;
const isRoom = (roomId: RoomId): roomId is number => typeof roomId === 'number';

/** Raised at the sign-out: an answer that comes later changes nothing. */
let generation = 0;
/** This company's server has no drafts: they stay on this machine. */
let keepsNone = false;

export function resetDraftSync(): void {
  generation += 1;
  keepsNone = false;
  forgetRoomDrafts();
}
atSessionEnd(resetDraftSync);

const bodyOf = (html: string | null | undefined) => editorHtmlToMarkup(html).body;

/** A 404 without a reason is about the drafts, not about the room. */
function isWithoutDrafts(failure: unknown): boolean {
  const { status, response } = isPayload(failure) ? failure : {};
  const given = status ?? (isPayload(response) ? response.status : null);
  if (given !== 404 || toServerRefusal(failure).code !== null) return false;
  if (!keepsNone) log.info('[composer/drafts] this server keeps no drafts — kept on this device for the session');
  keepsNone = true;
  return true;
}

function noteSavedBody(account: string | null, roomId: number, body: string): void {
  noteSaved(roomDraft(roomId), body);
  if (account) storeDigest(account, roomId, body);
}

function knownDigest(state: RootState, roomId: number): string | null {
  const { saved } = roomDraft(roomId);
  if (saved !== undefined) return saved ? draftDigest(saved) : null;
  const account = selectAccountKey(state);
  return account ? storedDigest(account, roomId) : null;
}

/** What the server has as the room's draft; nothing when it gives no answer. */
const readBody =
  (roomId: number): AppThunk<Promise<string | undefined>> =>
  async (_dispatch, getState) => {
    const answer = await getRoomDraft(getState().auth.sessionId, roomId);
    return answer ? trimmedText(answer.draft?.body) : undefined;
  };

/** Whether the composer of a room has something that the server's draft must not replace. */
function isNewerHere(room: RoomDraft, body: string, boxBody: string, known: string | null): boolean {
  if (!isIdle(room) || room.hasFailed || (isOutdated(room, body) && body !== boxBody)) return true;
  // Typed here in an earlier run, which ended before it was saved.
  return boxBody !== '' && draftDigest(boxBody) !== known;
}

/** Gives what to put in the composer, an empty text to clear it, or null to leave it as it is. */
export const readServerDraftAsync =
  (roomId: RoomId, { boxHtml }: { boxHtml?: () => string } = {}): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    if (!isRoom(roomId) || keepsNone || roomDraft(roomId).isHandedOff) return null;
    const room = roomDraft(roomId);
    const { edits } = room;
    const account = selectAccountKey(getState());
    const startedIn = generation;
    try {
      const body = await dispatch(readBody(roomId));
      if (body === undefined || generation !== startedIn || selectAccountKey(getState()) !== account) return null;
      const chatId = findChatByRoomId(getState(), roomId)?.id;
      // The composer has gone on to another chat, and took its text along.
      if (boxHtml && chatId !== getState().navigation.selectedChatId) return null;
      if (room.isHandedOff || room.edits !== edits) return null;
      const known = knownDigest(getState(), roomId);
      const boxBody = bodyOf(boxHtml?.());
      if (isNewerHere(room, body, boxBody, known)) {
        // The server gets what couldn't be saved, unless somebody has written something else there meanwhile.
        const isOurs = !body || draftDigest(body) === known || isOutdated(room, body);
        if (isOurs && isIdle(room)) {
          noteSavedBody(account, roomId, body);
          dispatch(scheduleDraftSave({ chatId, roomId, html: boxHtml?.() ?? '' }));
        }
        return null;
      }
      noteSavedBody(account, roomId, body);
      if (body) return markupToEditorHtml(body);
      // The draft was sent or cleared elsewhere.
      return boxBody ? '' : null;
    } catch (failure) {
      if (!isWithoutDrafts(failure)) log.warn('[composer/draft-read]', describeFailure(failure));
      return null;
    }
  };

/** Sends what waits, one request of a room at a time. */
const flush =
  (roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const room = roomDraft(roomId);
    if (room.sending !== undefined || !room.pending) return;
    const { chatId, body, mentionUserIds, text, account } = room.pending;
    room.pending = undefined;
    if (account !== selectAccountKey(getState()) || body === room.saved) return;
    const startedIn = generation;
    room.sending = body;
    dispatch(keepDraft(chatId));
    try {
      failWhileServerDown();
      const token = getState().auth.sessionId;
      if (body) await saveRoomDraft(token, roomId, { body, mentionUserIds });
      else await deleteRoomDraft(token, roomId);
      if (generation !== startedIn) return;
      noteSavedBody(account, roomId, body);
      if (!room.pending) room.isHandedOff = false;
      if (body) dispatch(updateChat({ id: chatId, draftPreview: shortPreview(text) }));
    } catch (failure) {
      room.hasFailed = true;
      // It may yet come to the server, after what is newer.
      if (!isRefused(failure)) noteUnanswered(room, body);
      if (!isWithoutDrafts(failure)) log.warn('[composer/draft-save]', describeFailure(failure));
    }
    if (generation !== startedIn) return;
    room.sending = undefined;
    dispatch(keepDraft(chatId));
    if (room.pending && room.timer === undefined) void dispatch(flush(roomId));
  };

interface ComposerChange {
  chatId: string | null | undefined;
  roomId: RoomId;
  html: string;
}

/** Saves what is in a chat's composer, once the person has paused. */
export const scheduleDraftSave =
  ({ chatId, roomId, html }: ComposerChange): AppThunk =>
  (dispatch, getState) => {
    if (!chatId || !isRoom(roomId)) return;
    const room = roomDraft(roomId);
    room.edits += 1;
    if (keepsNone) return;
    const change: DraftChange = { chatId, account: selectAccountKey(getState()), ...editorHtmlToMarkup(html) };
    clearTimeout(room.timer);
    room.timer = undefined;
    if (!change.body) dispatch(updateChat({ id: chatId, draftPreview: null }));
    if (room.sending === undefined && change.body === room.saved) {
      room.pending = undefined;
      return;
    }
    room.pending = change;
    room.timer = setTimeout(() => {
      room.timer = undefined;
      void dispatch(flush(roomId));
    }, SAVE_AFTER_MS);
  };

interface HandOff {
  chatId: string;
  roomId: number;
  html: string;
  /** Whether the text is still wanted there. */
  isCurrent: () => boolean;
}

/** Puts text into a chat's composer, after what the person has written there, here or elsewhere. */
export const handOffDraftAsync =
  ({ chatId, roomId, html, isCurrent }: HandOff): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const written = () => draftHtmlOf(getState(), chatId);
    const before = written();
    const known = knownDigest(getState(), roomId);
    const account = selectAccountKey(getState());
    let onServer: string | undefined;
    if (!keepsNone) {
      try {
        const body = await dispatch(readBody(roomId));
        if (body !== undefined) onServer = markupToEditorHtml(body);
      } catch (failure) {
        if (!isWithoutDrafts(failure)) throw failure;
      }
    }
    if (!isCurrent() || selectAccountKey(getState()) !== account) return false;

    const now = written();
    const room = roomDraft(roomId);
    const isUnsaved = Boolean(bodyOf(now)) && draftDigest(bodyOf(now)) !== known;
    const isNewer = now !== before || room.isHandedOff || room.pending || room.sending !== undefined || isUnsaved;
    const base = isNewer ? now : (onServer ?? now);
    const joined = bodyOf(base) ? `${base}<br><br>${html}` : html;
    room.isHandedOff = true;
    dispatch(setMessageBody(joined, chatId));
    dispatch(scheduleDraftSave({ chatId, roomId, html: joined }));
    dispatch(draftHandedOff(chatId));
    return true;
  };
