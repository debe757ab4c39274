/*
 * Builds the ID and title of the chat that users have with themselves, and reads whether it is
 * enabled.
 */
import type { RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { toChatId } from '../../foundation/utils/chatIds';

export const noteToSelfHelpPath = '/help/chat_conversation_with_yourself';

/** Returns the ID of a user's chat with themselves. */
export const noteToSelfChatId = (userId: number | string | null | undefined): string | null =>
  userId === null || userId === undefined || userId === '' ? null : toChatId(userId, false);

export function noteToSelfTitle(name: string | null | undefined): string {
  // A name of only spaces counts as missing and gives the same title as null.
  const trimmed = name?.trim();
  return trimmed ? translateFormat('chat_self_conversation', { name: trimmed }) : translator.__('chat_you');
}

/**
 * Other truthy values, such as 1 or "true", count as off.
 */
export const isNoteToSelfEnabled = (state: RootState): boolean => state.auth.conf.NoteToSelfEnabled === true;
