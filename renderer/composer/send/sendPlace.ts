/** Where a message is written: a chat, or a thread in it. Each has its own composer. */
interface SendPlace {
  chatId?: string | null;
  /** ID of the chat's room. */
  teamId?: number | null;
  /** Server ID of the thread's first message. */
  threadRootId?: number | null;
}

const THREAD = 'thread:';

/** Returns the key under which drafts and unsent messages of a chat or thread are stored. */
export const placeKeyOf = ({ chatId, teamId, threadRootId }: SendPlace): string =>
  threadRootId ? `${THREAD}${teamId}:${threadRootId}` : (chatId ?? '');

/** Returns the draft key of a thread. Null for a chat. */
export const threadDraftKeyOf = (placeKey: string): string | null =>
  placeKey.startsWith(THREAD) ? placeKey.slice(THREAD.length) : null;

export const threadUploadKey = (draftKey: string): string => THREAD + draftKey;
