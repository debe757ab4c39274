import type { EditedMessage } from '../../../modals/editMessageModal';
import type { Message } from '../../../server/chatAdapters/records';

export type EditRequest = EditedMessage & { inline: boolean };

/** What opens a message for editing, in its row or in the dialog. */
export function editRequestOf(
  { id, userId, message, createdAt, chatId, teamId, mentionTags }: Message,
  { inline = false } = {},
): EditRequest {
  return { inline, id, userId, message, createdAt, chatId, teamId, mentionTags: mentionTags ?? {} };
}
