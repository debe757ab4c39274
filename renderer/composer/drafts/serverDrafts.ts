import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { log } from '../../foundation/log/log';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { describeFailure, isRefused, toServerRefusal } from '../../server/chatAdapters/failures';
import { isPayload, trimmedText } from '../../server/chatAdapters/valueRules';
import { deleteRoomDraft, getRoomDraft, saveRoomDraft } from '../../server/chatService/composerExtras';
import { failWhileServerDown } from '../../server/connectivity/failWhileServerDown';
import { draftHandedOff } from '../composerSlice';
import { draftHtmlOf, keepDraft } from '../kept/keptDrafts';
import { setMessageBody } from '../send/draftActions';
import { draftDigest, storeDigest, storedDigest } from './draftDigests';
import { type DraftChange, forgetRoomDrafts, isIdle, noteOutdated, type RoomDraft, roomDraft } from './roomDrafts';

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
onRealtime('signedOut', resetDraftSync);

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

function noteSaved(account: string | null, roomId: number, body: string): void {
  const room = roomDraft(roomId);
  Object.assign(room, { saved: body, hasFailed: false });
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

/** Whether the server's draft is one that has been changed or cleared here since. */
const isOutdated = ({ outdated = [] }: RoomDraft, digest: string, boxBody: string): boolean =>
  outdated.includes(digest) && digest !== draftDigest(boxBody);

/** Whether the composer of a room has something that the server's draft must not replace. */
function isNewerHere(room: RoomDraft, digest: string, boxBody: string, known: string | null): boolean {
  if (!isIdle(room) || room.hasFailed || isOutdated(room, digest, boxBody)) return true;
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
      if (!body) {
        if (!isIdle(room)) return null;
        noteSaved(account, roomId, '');
        // The draft was sent or cleared elsewhere. What was typed here stays.
        return known && boxBody && draftDigest(boxBody) === known ? '' : null;
      }
      const digest = draftDigest(body);
      if (isNewerHere(room, digest, boxBody, known)) {
        // Nobody has changed it on the server since: it gets what this machine couldn't save any more.
        const isOurs = digest === known || isOutdated(room, digest, boxBody);
        if (isOurs && isIdle(room)) dispatch(scheduleDraftSave({ chatId, roomId, html: boxHtml?.() ?? '' }));
        return null;
      }
      noteSaved(account, roomId, body);
      return markupToEditorHtml(body);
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
    try {
      failWhileServerDown();
      const token = getState().auth.sessionId;
      if (body) await saveRoomDraft(token, roomId, { body, mentionUserIds });
      else await deleteRoomDraft(token, roomId);
      if (generation !== startedIn) return;
      noteSaved(account, roomId, body);
      if (!room.pending) room.isHandedOff = false;
      if (body) dispatch(updateChat({ id: chatId, draftPreview: shortPreview(text) }));
    } catch (failure) {
      room.hasFailed = true;
      // It may yet come to the server, after what is newer.
      if (!isRefused(failure)) noteOutdated(room, [body]);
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
