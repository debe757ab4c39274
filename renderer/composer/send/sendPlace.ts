/** Where a message is written and belongs to: a chat, or a thread in it. Each has a box of its own. */
interface SendPlace {
  chatId?: string | null;
  /** The chat's room. */
  teamId?: number | null;
  /** What the server calls the thread's first message. */
  threadRootId?: number | null;
}

const THREAD = 'thread:';

/** What is kept for a place bears this name, so that one never gets what belongs to the other. */
export const placeKeyOf = ({ chatId, teamId, threadRootId }: SendPlace): string =>
  threadRootId ? `${THREAD}${teamId}:${threadRootId}` : (chatId ?? '');

/** The draft key of the thread that a place is; null for a chat. */
export const threadDraftKeyOf = (placeKey: string): string | null =>
  placeKey.startsWith(THREAD) ? placeKey.slice(THREAD.length) : null;

export const placeKeyOfThread = (draftKey: string): string => THREAD + draftKey;
