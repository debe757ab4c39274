import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import { pauseInSession } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { AttachmentItem, Chat } from '../../server/chatAdapters/records';
import { outdatedDrafts, roomDraft } from '../drafts/roomDrafts';
import { returnedMessageOf } from '../send/returnedMessage';
import { changeComposerDb, currentAccountKey, openComposerDb, type SavedDraft } from './composerDb';
import { fileKeyOf, loadSavedFile, saveUnsentFiles } from './savedFiles';

/**
 * Delay before typed text is stored, because storing each key press would be too slow. A crash loses the text that was
 * typed during this delay.
 */
const WRITE_AFTER_MS = 250;

/** IDs of the chats with typed text that has not been stored yet. */
const changed = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;
/** False until the stored drafts are restored. Until then, new text isn't stored, because it would overwrite them. */
let areEarlierRead = false;

/** Longest wait for the stored drafts, because the database may not respond. */
const MOST_RESTORE_MS = 5000;
let restoring: Promise<unknown> | undefined;
let endRestoring = () => {};

/** Resolves when the stored drafts are restored, or after MOST_RESTORE_MS. Undefined when there is no need to wait. */
export function untilDraftsRestored(): Promise<unknown> | undefined {
  if (areEarlierRead) return undefined;
  restoring ??= Promise.race([
    pauseInSession(MOST_RESTORE_MS),
    new Promise<void>((resolve) => {
      endRestoring = resolve;
    }),
  ]);
  return restoring;
}

/**
 * The text that the user is typing. The composer writes it to the chat's `messageBody` only when the input loses
 * keyboard focus or another chat is opened.
 */
let typed: { chatId: string; html: string } | null = null;

/** Returns the current draft of a chat, including text that is still being typed. */
export function draftHtmlOf({ chats }: RootState, chatId: string): string {
  return typed?.chatId === chatId ? typed.html : (chats.byId.get(chatId)?.messageBody ?? '');
}

function isOnServer(roomId: number, html: string): boolean {
  const { saved } = roomDraft(roomId);
  return saved !== undefined && saved === editorHtmlToMarkup(html).body;
}

function draftOf(state: RootState, account: string, chat: Chat): SavedDraft {
  const { id: chatId, teamId, name, replyMessageBody = null, multimediaMessageBody = [] } = chat;
  const items = multimediaMessageBody.map(({ fileObj, ...item }) => ({ ...item, fileKey: fileKeyOf(fileObj) }));
  const messageBody = draftHtmlOf(state, chatId);
  const hasText = messageBody.replace(/<br>/g, '').trim() !== '';
  return {
    account,
    chatId,
    teamId,
    name,
    messageBody: hasText ? messageBody : '',
    replyMessageBody,
    items,
    isSaved: hasText && teamId !== null && isOnServer(teamId, messageBody),
    outdated: teamId ? outdatedDrafts(teamId, !hasText) : [],
    takenBack: returnedMessageOf(chatId),
  };
}

const isEmpty = ({ messageBody, replyMessageBody, items, outdated }: SavedDraft) =>
  !messageBody && !replyMessageBody && items.length === 0 && outdated.length === 0;

export const saveChatDraft =
  (chatId: string): AppThunk =>
  (_dispatch, getState) => {
    const account = currentAccountKey();
    const chat = getState().chats.byId.get(chatId);
    if (!account || !chat) return;
    if (!areEarlierRead) {
      changed.add(chatId);
      return;
    }
    const draft = draftOf(getState(), account, chat);
    void changeComposerDb((db) => {
      const change = db.transaction('drafts', 'readwrite');
      void (isEmpty(draft) ? change.store.delete([account, chatId]) : change.store.put(draft));
      // Commits the transaction now, because the page may be closing and could end before the browser commits by
      // itself.
      change.commit();
      return change.done;
    });
    saveUnsentFiles((chat.multimediaMessageBody ?? []).map(({ fileObj }) => fileObj));
  };

/** Stores all drafts that were typed since the last call. */
export const saveTypedDrafts = (): AppThunk => (dispatch) => {
  clearTimeout(timer);
  timer = undefined;
  const chatIds = [...changed];
  changed.clear();
  for (const chatId of chatIds) dispatch(saveChatDraft(chatId));
};

/** Called after the stored drafts were restored or could not be read. Stores the text that was typed until then. */
export const startSavingDrafts = (): AppThunk => (dispatch) => {
  areEarlierRead = true;
  endRestoring();
  dispatch(saveTypedDrafts());
};

/** Called when the text in a chat's composer changes. Stores the text after a short delay. */
export const saveTypedSoon =
  (chatId: string, html: string): AppThunk =>
  (dispatch) => {
    typed = { chatId, html };
    changed.add(chatId);
    timer ??= setTimeout(() => dispatch(saveTypedDrafts()), WRITE_AFTER_MS);
  };

/**
 * Discards typed text that isn't in the store yet. Call this when the draft was changed outside the composer, because
 * that change is newer.
 */
export function forgetTyped(chatId: string): void {
  if (typed?.chatId === chatId) typed = null;
}

/**
 * Deletes the stored draft of a chat that the user is no longer in. Otherwise, the chat would reappear with its draft
 * after a restart.
 */
export function deleteSavedDraft(chatId: string): void {
  const account = currentAccountKey();
  forgetTyped(chatId);
  changed.delete(chatId);
  if (account) void changeComposerDb((db) => db.delete('drafts', [account, chatId]));
}

/**
 * Deletes the draft that was hidden on this device when the session expired, because the server still has it. A draft
 * that the user has written since then is kept.
 */
export const deleteParkedDraft = (account: string, chatId: string) =>
  changeComposerDb(async (db) => {
    const change = db.transaction('drafts', 'readwrite');
    if ((await change.store.get([account, chatId]))?.isParked) await change.store.delete([account, chatId]);
    await change.done;
  });

export function stopSavingDrafts(): void {
  clearTimeout(timer);
  timer = undefined;
  typed = null;
  areEarlierRead = false;
  restoring = undefined;
  changed.clear();
}

export type RestoredDraft = Omit<SavedDraft, 'items' | 'account'> & { items: AttachmentItem[] };

export async function loadSavedDrafts(account: string): Promise<RestoredDraft[]> {
  const all = await (await openComposerDb()).getAll('drafts');
  const own = all.filter((draft) => draft.account === account);
  return Promise.all(
    own.map(async ({ items, account: _account, ...draft }) => {
      const restored = await Promise.all(
        items.map(async ({ fileKey, ...item }) => {
          const fileObj = await loadSavedFile(fileKey);
          return fileObj ? [{ ...item, fileObj }] : [];
        }),
      );
      return { ...draft, items: restored.flat() };
    }),
  );
}
