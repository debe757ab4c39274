import { serviceAccountKindOf } from '../../chats/store/serviceAccountKindOf';
import type { RootState } from '../../foundation/store/store';
import type { Table } from '../../foundation/store/Table';
import type { Chat, Message } from '../../server/chatAdapters/records';

/** Whether a chat shows nothing but the approvals that still wait. */
export const isWaitingOnlyOn = ({ approvalCards }: RootState, chatId: string): boolean =>
  approvalCards.waitingOnly.includes(chatId);

/** The chat's loaded messages whose approval still waits. */
export const waitingCardMessageIds = (
  { messageIds }: Pick<Chat, 'messageIds'>,
  messagesById: Table<Message>,
): string[] => messageIds.filter((key) => messagesById.get(key)?.card?.status === 'pending');

export const selectServiceAccountKind = ({ chats, messages }: RootState, chatId: string) =>
  serviceAccountKindOf(chats.byId.get(chatId), messages.byId);
