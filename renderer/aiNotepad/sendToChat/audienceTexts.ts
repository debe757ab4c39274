/*
 * Builds the two sentences below the preview: who will read the message in the chosen chat, and
 * who can open the whole note from there. Both go from the special cases to the general one, so
 * the order of the checks matters.
 */
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { SendRoom } from './sendRooms';

type Audience = Pick<SendRoom, 'kind' | 'name' | 'isNoteToSelf' | 'memberCount' | 'canOpenNote'>;

export function audienceText({ kind, name, isNoteToSelf, memberCount }: Audience): string {
  // Comes before the check of `kind`, so a chat with oneself gets this text whatever its kind is.
  if (isNoteToSelf) return translator.__('ai_notepad_send_to_chat_audience_self');
  if (kind === 'dm') return fillTemplate('ai_notepad_send_to_chat_audience_person', { name });
  // An unknown count must be handled before the comparison, because null <= 1 is true in
  // JavaScript and would claim that nobody else reads it.
  if (memberCount == null) return fillTemplate('ai_notepad_send_to_chat_audience_everyone', { chat: name });
  if (memberCount <= 1) return translator.__('ai_notepad_send_to_chat_audience_self');
  return fillTemplate('ai_notepad_send_to_chat_audience_members', { count: memberCount, chat: name });
}

/** Returns a text that says how many people in the chat can open the whole note. */
export function openAccessText(room: Audience | null): string {
  // No chat, a chat with oneself and an unknown count all become null or undefined and give the
  // private text. A count of 0 or 1 says that only the user can open the note, and 4 puts the
  // number into the text.
  const count = room?.isNoteToSelf ? null : room?.canOpenNote;
  if (count == null) return translator.__('ai_notepad_send_to_chat_rest_private');
  if (count <= 1) return translator.__('ai_notepad_send_to_chat_open_only_you');
  return fillTemplate('ai_notepad_send_to_chat_open_some', { count });
}
