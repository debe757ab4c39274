import { type Asked, ChangeLog } from '../../foundation/session/ChangeLog';
import type { Chat } from '../../server/chatAdapters/records';

interface ChatChange extends Chat {
  /** The person is no longer in the room. */
  isGone: boolean;
}

const changes = new ChangeLog<ChatChange>();

/** Notes a change of a chat that was made here or pushed: an answer that is under way may not know it yet. */
export const setChatOverlay = (chatId: string, fields: Partial<ChatChange>): void => changes.note(chatId, fields);

/** Notes what the server told of a chat: an answer that was asked for earlier may still come. */
export const setToldChat = (chat: Chat, asked: Asked): void => changes.noteAnswer(chat.id, chat, asked);

/** Notes a change that shows before the server has made it. */
export const setChatOverlayWhile = <Answer>(chatId: string, fields: Partial<Chat>, tell: () => Promise<Answer>) =>
  changes.noteWhile(chatId, fields, tell);

/** What to lay over a chat that the server told of. */
export function readChatOverlay(chatId: string, asked: Asked): Partial<Chat> | null {
  const { isGone, ...fields } = changes.since(chatId, asked) ?? {};
  return Object.keys(fields).length > 0 ? fields : null;
}

/** The person has left the room since: what tells of it as theirs is out of date. */
export const hasLeftSince = (chatId: string, asked: Asked): boolean => changes.since(chatId, asked)?.isGone === true;

/** The room's settings were read anew since, as after a rename. */
export const isRereadSince = (chatId: string, asked: Asked): boolean =>
  changes.since(chatId, asked)?.name !== undefined;
