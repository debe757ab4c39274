import type { EditedMessage } from '../../../modals/editMessageModal';
import type { Message } from '../../../server/chatAdapters/records';

type EditRequest = EditedMessage & { inline: boolean };

/** Returns the data for editing a message. `inline` means in the message's row instead of a dialog. */
export function editRequestOf(
  { id, userId, message, createdAt, chatId, teamId, mentionTags, bodyWithGroups }: Message,
  { inline = false } = {},
): EditRequest {
  const text = { message, mentionTags: mentionTags ?? {}, bodyWithGroups };
  return { inline, id, userId, createdAt, chatId, teamId, ...text };
}
