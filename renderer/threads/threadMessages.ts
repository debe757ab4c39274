import type { Attachment, ThreadMessage } from '../server/chatAdapters/records';

/** A reply bears a key of its own until the server has it, and is the same one afterwards. */
export const messageIdentities = ({ id, clientUuid }: ThreadMessage): string[] =>
  clientUuid ? [id, clientUuid] : [id];

export function downloadableAttachments(message: ThreadMessage): Attachment[] {
  const { serverId, isSystemMsg, pending, bodyMasked, attachments, attachment } = message;
  if (!serverId || isSystemMsg || pending || bodyMasked) return [];
  const files = attachments.length > 0 ? attachments : [attachment];
  return files.filter((file): file is Attachment => Boolean(file.id && file.downloadUrl));
}
