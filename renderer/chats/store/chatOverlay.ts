import { ChangeLog, type RequestNumber } from '../../foundation/session/ChangeLog';
import type { Chat } from '../../server/chatAdapters/records';

interface ChatChange extends Chat {
  /** True when the user is no longer in the room. */
  isGone: boolean;
}

const changes = new ChangeLog<ChatChange>();

/** Records a change to a chat, so that the response to an earlier request doesn't undo it. */
export const setChatOverlay = (chatId: string, fields: Partial<ChatChange>): void => changes.note(chatId, fields);

/**
 * Records a chat from a server response, so that a late response to an earlier request doesn't bring back older data.
 */
export const recordServerChat = (chat: Partial<Chat> & Pick<Chat, 'id'>, asked: RequestNumber): void =>
  changes.noteResponse(chat.id, chat, asked);

/**
 * Records a change while `tell` saves it on the server. Meanwhile, responses to other requests can't undo the change.
 */
export const setChatOverlayWhile = <Result>(chatId: string, fields: Partial<Chat>, tell: () => Promise<Result>) =>
  changes.noteWhile(chatId, fields, tell);

/**
 * Returns the fields of a chat that have changed since a request was sent. They are newer than the values in the
 * response.
 */
export function readChatOverlay(chatId: string, asked: RequestNumber): Partial<Chat> | null {
  const { isGone, ...fields } = changes.since(chatId, asked) ?? {};
  return Object.keys(fields).length > 0 ? fields : null;
}

/** True when the user has left the room since a request was sent. The room in the response must then be ignored. */
export const hasLeftSince = (chatId: string, asked: RequestNumber): boolean =>
  changes.since(chatId, asked)?.isGone === true;

/** True when the room was loaded again since a request was sent. That request may return an outdated name. */
export const isRoomReloadedSince = (chatId: string, asked: RequestNumber): boolean =>
  changes.since(chatId, asked)?.name !== undefined;
