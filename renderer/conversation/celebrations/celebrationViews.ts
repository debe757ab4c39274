import { createSelector } from '@reduxjs/toolkit';
import type { RootState } from '../../foundation/store/store';
import type { Message, ThreadMessage } from '../../server/chatAdapters/records';
import { isThreadPanelVisible, selectThreadPanel } from '../../threads/threadsSelectors';

/** A message whose text may start an effect. */
export interface CelebrationCandidate {
  id: string;
  /** Unlike `id`, this key doesn't change when the server has received the message. */
  key: string;
  text: string | null;
  createdAt: number;
  /** True for system messages and deleted messages, which never start a celebration effect. */
  quiet: boolean;
  mine: boolean;
}

/** The latest messages of the open chat or thread, oldest first. */
export interface CelebrationView {
  /** Identifies the open chat or thread. Empty when none is open. */
  where: string;
  messages: readonly CelebrationCandidate[];
}

const NEWEST = 20;
const nothing: CelebrationView = { where: '', messages: [] };

function toCandidate(message: Message | ThreadMessage, userId: unknown): CelebrationCandidate {
  const { id, clientUuid, message: text, createdAt, isSystemMsg } = message;
  return {
    id,
    key: clientUuid || id,
    text: text ?? null,
    createdAt: createdAt ?? 0,
    quiet: isSystemMsg || ('isDeleted' in message && message.isDeleted === true),
    mine: message.userId != null && userId != null && String(message.userId) === String(userId),
  };
}

export const selectConversationCelebrationView = createSelector(
  [
    (state: RootState) => state.navigation.selectedChatId,
    (state: RootState) => state.chats.byId.get(state.navigation.selectedChatId)?.messageIds,
    (state: RootState) => state.messages.byId,
    (state: RootState) => state.auth.currentUserId,
  ],
  (chatId, keys = [], byId, userId): CelebrationView => {
    const messages = keys.slice(-NEWEST).flatMap((key) => byId.get(key) ?? []);
    return { where: chatId ?? '', messages: messages.map((message) => toCandidate(message, userId)) };
  },
);

/**
 * Returns the latest replies of the open thread. Replies that were also posted in the conversation are left out,
 * because their effect is played there.
 */
export const selectThreadCelebrationView = createSelector(
  [selectThreadPanel, isThreadPanelVisible, (state: RootState) => state.auth.currentUserId],
  (panel, isVisible, userId): CelebrationView => {
    if (!panel || !isVisible) return nothing;
    const replies = panel.replies.filter(({ threadOnly }) => threadOnly).slice(-NEWEST);
    return {
      where: `${panel.chatId}#${panel.rootServerId}`,
      messages: replies.map((reply) => toCandidate(reply, userId)),
    };
  },
);

const fields = ['id', 'key', 'text', 'createdAt', 'quiet', 'mine'] as const;

export function sameCelebrationView(one: CelebrationView, other: CelebrationView): boolean {
  if (one.where !== other.where || one.messages.length !== other.messages.length) return false;
  return one.messages.every((message, place) =>
    fields.every((field) => message[field] === other.messages[place]?.[field]),
  );
}
