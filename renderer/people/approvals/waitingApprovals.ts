/*
 * Answers questions about the approval cards of a chat from the store: whether the filter is on,
 * which messages still wait for a decision, and what kind of service account the chat belongs to.
 */
import { serviceAccountKindOf } from '../../chats/store/serviceAccountKindOf';
import type { RootState } from '../../foundation/store/store';
import type { Table } from '../../foundation/store/Table';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** True when the user has hidden everything except pending approval cards in this chat. */
export const isWaitingOnlyOn = ({ approvalCards }: RootState, chatId: string): boolean =>
  approvalCards.waitingOnly.includes(chatId);

/**
 * Keeps the chat's order and skips IDs without a loaded message or card. The array is new on each
 * call, so a selector should reduce it, for example to its length.
 */
export const waitingCardMessageIds = (
  { messageIds }: Pick<Chat, 'messageIds'>,
  messagesById: Table<Message>,
): string[] => messageIds.filter((key) => messagesById.get(key)?.card?.status === 'pending');

export const selectServiceAccountKind = ({ chats, messages }: RootState, chatId: string) =>
  serviceAccountKindOf(chats.byId.get(chatId), messages.byId);
