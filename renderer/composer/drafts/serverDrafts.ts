import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { shortPreview } from '../../foundation/messageText/shortPreview';
import { selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { isPayload, trimmedText } from '../../server/chatAdapters/valueRules';
import { deleteRoomDraft, getRoomDraft, saveRoomDraft } from '../../server/chatService/composerExtras';
import { type ChangeOutcome, isRefused, outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { retryWaitMs } from '../../server/lostResponses/sendUntilKnown';
import { draftHandedOff } from '../composerSlice';
import { setMessageBody } from '../send/draftActions';
import { draftHtmlOf, saveChatDraft, untilDraftsRestored } from '../unsent/savedDrafts';
import { draftDigest, storeDigest, storedDigest } from './draftDigests';
import { joinDrafts } from './joinDrafts';
import {
  type DraftChange,
  forgetRoomDrafts,
  isLateBodyExpected,
  isOutdated,
  lateBody,
  type OutdatedBody,
  outdatedRooms,
  recordSavedDraft,
  recordUnknownDraft,
  replacedBody,
  roomDraft,
} from './roomDrafts';
import { showDraftPreview } from './showDraftPreview';

const SAVE_AFTER_MS = 1000;

type RoomId = number | null | undefined;
const isRoom = (roomId: RoomId): roomId is number => typeof roomId === 'number';

/** True when this company's server doesn't support drafts. They are then stored only on this device. */
let lacksDraftSupport = false;

/**
 * Forgets what is known about the drafts on the server. Call this only after the drafts were stored on this device,
 * because storing them needs this data.
 */
export function resetDraftSync(): void {
  lacksDraftSupport = false;
  forgetRoomDrafts();
}

const changeOf = (state: RootState, chatId: string, html: string): DraftChange => ({
  chatId,
  account: selectAccountKey(state),
  ...editorHtmlToMarkup(html),
});

const bodyOf = (html: string | null | undefined) => editorHtmlToMarkup(html).body;

/**
 * True when the error means that the server doesn't support drafts: a 404 without an error code. With an error code,
 * only the room is missing.
 */
function isWithoutDrafts(failure: unknown): boolean {
  const { status, response } = isPayload(failure) ? failure : {};
  const given = status ?? (isPayload(response) ? response.status : null);
  if (given !== 404 || toServerRefusal(failure).code !== null) return false;
  if (!lacksDraftSupport)
    log.info('[composer/drafts] this server keeps no drafts — kept on this device for the session');
  lacksDraftSupport = true;
  return true;
}

function noteSavedBody(account: string | null, roomId: number, body: string): void {
  recordSavedDraft(roomDraft(roomId), body);
  if (account) storeDigest(account, roomId, body);
}

/** Returns the hash of the server's last known draft, even after a restart. Null when it is unknown. */
function knownDigest(state: RootState, roomId: number): string | null {
  const { saved } = roomDraft(roomId);
  if (saved !== undefined) return draftDigest(saved);
  const account = selectAccountKey(state);
  return account ? storedDigest(account, roomId) : null;
}

/** Forgets which draft the server has, so that the composer's draft is saved again. */
export const markDraftUnsaved =
  (roomId: RoomId, sent?: OutdatedBody): AppThunk =>
  (_dispatch, getState) => {
    if (!isRoom(roomId)) return;
    recordUnknownDraft(roomDraft(roomId), knownDigest(getState(), roomId), sent);
    const account = selectAccountKey(getState());
    if (account) storeDigest(account, roomId, '');
  };

/**
 * Reads a room's draft from the server. Undefined during an outage, or when the server doesn't support drafts. Rejects
 * after other errors.
 */
const askBody =
  (roomId: number): AppThunk<Promise<string | undefined>> =>
  async (dispatch, getState) => {
    const room = roomDraft(roomId);
    const { changes } = room;
    try {
      const response = lacksDraftSupport ? null : await getRoomDraft(getState().auth.sessionId, roomId);
      // If a save has finished during the request, the response may still contain the older draft. So the draft is read
      // again.
      if (roomDraft(roomId) === room && room.changes !== changes) return await dispatch(askBody(roomId));
      return response ? trimmedText(response.draft?.body) : undefined;
    } catch (failure) {
      if (isWithoutDrafts(failure)) return undefined;
      throw failure;
    }
  };

const readBody =
  (roomId: number): AppThunk<Promise<string | undefined>> =>
  async (dispatch) => {
    try {
      return await dispatch(askBody(roomId));
    } catch (failure) {
      log.warn('[composer/draft-read]', describeFailure(failure));
      return undefined;
    }
  };

/** Merges the composer's draft, `here`, with the server's draft, `there`. */
function join(state: RootState, roomId: number, here: string, there: string): string {
  const room = roomDraft(roomId);
  const known = knownDigest(state, roomId);
  const isKnown = (body: string) => body !== '' && draftDigest(body) === known;
  const isThereOutdated = isOutdated(room, there) || (here !== '' && isKnown(there));
  // A different draft on the server is newer. But if a delayed request may have stored an old one, both texts are kept.
  const isHereSaved = isKnown(here) && (there === '' || !room.outdated.some(({ until }) => until > 0));
  return joinDrafts({ here, there, isHereSaved, isThereOutdated });
}

/**
 * Reads a room's draft from the server. Returns the text to show in the composer, an empty string to clear the
 * composer, or null to leave it unchanged.
 */
export const readServerDraftAsync =
  (roomId: RoomId): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    if (!isRoom(roomId) || lacksDraftSupport) return null;
    const chatId = findChatByRoomId(getState(), roomId)?.id;
    const isOpen = () => getState().navigation.selectedChatId === chatId;
    // If the user has already opened another chat, the draft isn't needed.
    if (!chatId || !isOpen()) return null;
    const room = roomDraft(roomId);
    const stillSignedIn = whileSignedIn(getState);
    const written = () => bodyOf(draftHtmlOf(getState(), chatId));
    room.readers += 1;
    // The server may have the same draft as this device. If the user sent it before the stored one is restored, the text
    // would return to the composer.
    const restoring = untilDraftsRestored();
    if (restoring) await restoring;
    // The composer stores its text here only when it loses the keyboard focus. So this is the draft without the letters
    // that the user has typed since the chat was opened.
    const before = bodyOf(getState().chats.byId.get(chatId)?.messageBody);
    const there = await dispatch(readBody(roomId));
    if (!stillSignedIn() || roomDraft(roomId) !== room) return null;
    room.readers -= 1;
    const here = written();
    const joined = there === undefined ? here : join(getState(), roomId, here, there);
    const isNew = joined !== here;
    // Text from another device must not appear while the user is typing. It stays on the server until the chat is
    // opened again or the window gets focus.
    const canShow = here === before && isOpen();
    if (there !== undefined && (!isNew || canShow)) {
      noteSavedBody(selectAccountKey(getState()), roomId, there);
      const html = markupToEditorHtml(joined);
      dispatch(showDraftPreview(chatId, shortPreview(editorHtmlToMarkup(html).text)));
      if (joined !== there) dispatch(scheduleDraftSave({ chatId, roomId, html }));
    }
    if (room.timer === undefined) void dispatch(flush(roomId));
    return isNew && canShow ? markupToEditorHtml(joined) : null;
  };

/**
 * True when saving would not overwrite text from another device. Undefined when this is unknown, for example because
 * the server doesn't respond.
 */
const canReplaceDraft =
  (roomId: number): AppThunk<Promise<boolean | undefined>> =>
  async (dispatch, getState) => {
    const room = roomDraft(roomId);
    if (KV.isServerDown) return undefined;
    const there = await dispatch(askBody(roomId)).catch((failure) => {
      log.warn('[composer/draft-read]', describeFailure(failure));
      return isRefused(failure) ? null : undefined;
    });
    if (roomDraft(roomId) !== room || !room.pending || there === undefined) return undefined;
    // If the server refuses to return the draft, it will refuse the save too. The save is still sent, because its
    // refusal ends the retries.
    if (there === null) return true;
    const { body } = room.pending;
    if (join(getState(), roomId, body, there) !== body) return false;
    noteSavedBody(selectAccountKey(getState()), roomId, there);
    return true;
  };

/**
 * Saves or deletes a draft on the server. True when no retry is needed, because the server has accepted or refused the
 * change.
 */
const save =
  (roomId: number, { chatId, body, mentionUserIds, text, account }: DraftChange): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const room = roomDraft(roomId);
    room.sending = body;
    dispatch(saveChatDraft(chatId));
    let fate: ChangeOutcome | undefined;
    try {
      const token = getState().auth.sessionId;
      if (body) await saveRoomDraft(token, roomId, { body, mentionUserIds });
      else await deleteRoomDraft(token, roomId);
      if (roomDraft(roomId) !== room) return true;
      noteSavedBody(account, roomId, body);
      // If the user has changed the draft during the save, the chat list must not show the older text. After a deletion,
      // this removes the draft from the list again, because the list may have been loaded before the deletion.
      if (!room.pending) dispatch(showDraftPreview(chatId, shortPreview(text)));
    } catch (failure) {
      if (!isWithoutDrafts(failure)) log.warn('[composer/draft-save]', describeFailure(failure));
      if (roomDraft(roomId) !== room) return true;
      fate = outcomeOfChange(failure);
      // A save that got no response may still reach the server later, and overwrite newer text. So it is unknown which
      // draft the server has.
      dispatch(markDraftUnsaved(roomId, fate === 'unknown' ? lateBody(body) : replacedBody(body)));
    }
    room.sending = undefined;
    dispatch(saveChatDraft(chatId));
    return fate === undefined || fate === 'refused';
  };

const flushAfter =
  (roomId: number, waitMs: number): AppThunk =>
  (dispatch) => {
    const room = roomDraft(roomId);
    room.timer = setTimeout(() => {
      room.timer = undefined;
      void dispatch(flush(roomId));
    }, waitMs);
  };

/**
 * Tries again to save or delete a draft after a pause, unless the user has changed it since. Without the retry, a sent
 * message could remain a draft on other devices.
 */
const tryLater =
  (roomId: number, change: DraftChange): AppThunk =>
  (dispatch) => {
    const room = roomDraft(roomId);
    if (room.pending || lacksDraftSupport) return;
    const tries = (room.tries ?? 0) + 1;
    Object.assign(room, { pending: change, tries });
    dispatch(flushAfter(roomId, retryWaitMs(null, tries)));
  };

/** Saves the latest change of a room's draft on the server. Sends only one request per room at a time. */
const flush =
  (roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const room = roomDraft(roomId);
    if (room.isFlushing || room.readers > 0 || !room.pending) return;
    room.isFlushing = true;
    const isFree = await dispatch(canReplaceDraft(roomId));
    if (roomDraft(roomId) !== room) return;
    const { pending } = room;
    room.pending = undefined;
    const isOwn = pending?.account === selectAccountKey(getState());
    const isNew = isOwn && pending.body !== room.saved;
    if (isOwn) {
      const { chatId, text } = pending;
      const preview = shortPreview(text);
      // Shows the draft in the chat list even if it can't be saved on the server now.
      dispatch(isNew ? updateChat({ id: chatId, writtenPreview: preview }) : showDraftPreview(chatId, preview));
    }
    const isWanted = isFree && isNew;
    const isSettled = isWanted ? await dispatch(save(roomId, pending)) : isFree !== undefined;
    if (roomDraft(roomId) !== room) return;
    room.isFlushing = false;
    if (isOwn && (!isSettled || (isFree && isLateBodyExpected(room)))) dispatch(tryLater(roomId, pending));
    if (room.pending && room.timer === undefined) void dispatch(flush(roomId));
  };

interface ComposerChange {
  chatId: string | null | undefined;
  roomId: RoomId;
  html: string;
}

/** Saves a chat's draft once the user has paused typing. */
export const scheduleDraftSave =
  ({ chatId, roomId: given, html }: ComposerChange): AppThunk =>
  (dispatch, getState) => {
    // If the composer was opened before the server had created the chat's room, `given` is missing. The store may have
    // the room's ID by now.
    const roomId = given ?? getState().chats.byId.get(chatId)?.teamId;
    if (!chatId || !isRoom(roomId) || lacksDraftSupport) return;
    const room = roomDraft(roomId);
    const change = changeOf(getState(), chatId, html);
    clearTimeout(room.timer);
    room.timer = undefined;
    const isSaved = room.sending === undefined && change.body === room.saved;
    if (isSaved || !change.body) dispatch(showDraftPreview(chatId, shortPreview(change.text)));
    if (isSaved) {
      room.pending = undefined;
      return;
    }
    Object.assign(room, { pending: change, tries: 0 });
    dispatch(flushAfter(roomId, SAVE_AFTER_MS));
  };

/**
 * Continues saves that were interrupted when the app was closed. Otherwise, the server could keep a draft that was sent
 * or changed.
 */
export const resumeDraftSaves = (): AppThunk => (dispatch, getState) => {
  if (!getState().auth.currentUserId) return;
  for (const roomId of outdatedRooms()) {
    const chatId = findChatByRoomId(getState(), roomId)?.id;
    if (chatId) dispatch(tryLater(roomId, changeOf(getState(), chatId, draftHtmlOf(getState(), chatId))));
  }
};

/**
 * Returns a chat's draft, merged from this device and the server, for views without a composer. Mentions look like
 * @[Ana](mention:7). Null when the server's draft can't be read and this device has none.
 */
export const readWholeDraftAsync =
  (chatId: string, roomId: number): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    const there = await dispatch(readBody(roomId));
    const here = bodyOf(draftHtmlOf(getState(), chatId));
    return there === undefined ? here || null : join(getState(), roomId, here, there);
  };

export const discardDraftAsync =
  (chatId: string, roomId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(setMessageBody('', chatId));
    dispatch(showDraftPreview(chatId, null));
    const there = await dispatch(readBody(roomId));
    if (!stillSignedIn()) return;
    if (there !== undefined) noteSavedBody(selectAccountKey(getState()), roomId, there);
    // Deletes the draft from the server. But if an unsent message was put back into the composer in the meantime, saves
    // its text instead.
    dispatch(scheduleDraftSave({ chatId, roomId, html: draftHtmlOf(getState(), chatId) }));
  };

interface HandOff {
  chatId: string;
  roomId: number;
  html: string;
  /**
   * Returns false when `html` is no longer wanted, for example because the user has closed the dialog it comes from.
   */
  isCurrent: () => boolean;
}

/**
 * Merges a chat's draft with the server's, and appends `html`. False when nothing was added, because `isCurrent` has
 * returned false or the user has signed out.
 */
export const handOffDraftAsync =
  ({ chatId, roomId, html, isCurrent }: HandOff): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const there = await dispatch(askBody(roomId));
    if (!isCurrent() || !stillSignedIn()) return false;
    const here = bodyOf(draftHtmlOf(getState(), chatId));
    const written = there === undefined ? here : join(getState(), roomId, here, there);
    if (there !== undefined) noteSavedBody(selectAccountKey(getState()), roomId, there);
    const joined = written ? `${markupToEditorHtml(written)}<br><br>${html}` : html;
    dispatch(setMessageBody(joined, chatId));
    dispatch(scheduleDraftSave({ chatId, roomId, html: joined }));
    dispatch(draftHandedOff(chatId));
    return true;
  };
