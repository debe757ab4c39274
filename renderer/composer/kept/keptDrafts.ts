import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { AttachmentItem, Chat } from '../../server/chatAdapters/records';
import { outdatedDrafts, roomDraft } from '../drafts/roomDrafts';
import { takenBackOf } from '../send/takenBack';
import { type KeptDraft, keep, keptAccount, openKeptDb } from './keptDb';
import { fileKeyOf, keepFiles, readKeptFile } from './keptFiles';

/** Short, since it is lost when the application is killed; long enough for a fast typist. */
const WRITE_AFTER_MS = 250;

/** The chats in whose composers something was typed since it was written. */
const changed = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;
/** Until the drafts of an earlier page have been read, nothing is written over them. */
let areEarlierRead = false;

/** What is being typed: the composer tells its chat only when it loses the focus. */
let typed: { chatId: string; html: string } | null = null;

/** What stands in the composer of a chat, or will when the chat is opened. */
export function draftHtmlOf({ chats }: RootState, chatId: string): string {
  return typed?.chatId === chatId ? typed.html : (chats.byId.get(chatId)?.messageBody ?? '');
}

function isOnServer(roomId: number, html: string): boolean {
  const { saved } = roomDraft(roomId);
  return saved !== undefined && saved === editorHtmlToMarkup(html).body;
}

function draftOf(state: RootState, account: string, chat: Chat): KeptDraft {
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
    takenBack: takenBackOf(chatId),
  };
}

const isEmpty = ({ messageBody, replyMessageBody, items, outdated }: KeptDraft) =>
  !messageBody && !replyMessageBody && items.length === 0 && outdated.length === 0;

/** Writes the draft of a chat, as it is now. */
export const keepDraft =
  (chatId: string): AppThunk =>
  (_dispatch, getState) => {
    const account = keptAccount();
    const chat = getState().chats.byId.get(chatId);
    if (!account || !chat) return;
    if (!areEarlierRead) {
      changed.add(chatId);
      return;
    }
    const draft = draftOf(getState(), account, chat);
    void keep((db) => {
      const change = db.transaction('drafts', 'readwrite');
      void (isEmpty(draft) ? change.store.delete([account, chatId]) : change.store.put(draft));
      // Said at once: a page that is being left lives too short for the engine to see that nothing follows.
      change.commit();
      return change.done;
    });
    keepFiles((chat.multimediaMessageBody ?? []).map(({ fileObj }) => fileObj));
  };

/** Writes what was typed since the last time. */
export const writeTyped = (): AppThunk => (dispatch) => {
  clearTimeout(timer);
  timer = undefined;
  const chatIds = [...changed];
  changed.clear();
  for (const chatId of chatIds) dispatch(keepDraft(chatId));
};

/** The drafts of an earlier page are back in their chats, joined with what was typed there meanwhile. */
export const startKeepingDrafts = (): AppThunk => (dispatch) => {
  areEarlierRead = true;
  dispatch(writeTyped());
};

/** The composer of a chat holds another text. */
export const keepTyped =
  (chatId: string, html: string): AppThunk =>
  (dispatch) => {
    typed = { chatId, html };
    changed.add(chatId);
    timer ??= setTimeout(() => dispatch(writeTyped()), WRITE_AFTER_MS);
  };

/** The chat's own draft was changed, which its composer follows. */
export function forgetTyped(chatId: string): void {
  if (typed?.chatId === chatId) typed = null;
}

/** The chat is gone: the next page would only bring it back for its draft. */
export function forgetKeptDraft(chatId: string): void {
  const account = keptAccount();
  forgetTyped(chatId);
  changed.delete(chatId);
  if (account) void keep((db) => db.delete('drafts', [account, chatId]));
}

/** The server shows again what it had at the sign-out. What was written since stays. */
export const forgetParkedDraft = (account: string, chatId: string) =>
  keep(async (db) => {
    const change = db.transaction('drafts', 'readwrite');
    if ((await change.store.get([account, chatId]))?.isParked) await change.store.delete([account, chatId]);
    await change.done;
  });

export function stopKeepingDrafts(): void {
  clearTimeout(timer);
  timer = undefined;
  typed = null;
  areEarlierRead = false;
  changed.clear();
}

export type RestoredDraft = Omit<KeptDraft, 'items' | 'account'> & { items: AttachmentItem[] };

export async function readKeptDrafts(account: string): Promise<RestoredDraft[]> {
  const all = await (await openKeptDb()).getAll('drafts');
  const own = all.filter((draft) => draft.account === account);
  return Promise.all(
    own.map(async ({ items, account: _account, ...draft }) => {
      const restored = await Promise.all(
        items.map(async ({ fileKey, ...item }) => {
          const fileObj = await readKeptFile(fileKey);
          return fileObj ? [{ ...item, fileObj }] : [];
        }),
      );
      return { ...draft, items: restored.flat() };
    }),
  );
}
