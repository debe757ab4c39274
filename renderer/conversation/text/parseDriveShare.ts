import { parseDriveLink } from '../../links/inAppLinks';
import { type DriveAttachment, driveAttachmentSchema } from '../../server/apiSchemas/drive';

export interface DriveShare {
  file: DriveAttachment;
  url: string;
  /**
   * The sender's comment, which can be empty. Null when the sender has put the link into a text of their own, which
   * must stay visible beside the card.
   */
  note: string | null;
}

const ADDRESS = /https?:\/\/[^\s<>]+/gi;

/** Returns the file in Drive that a message shares. Null when there is none. */
export function parseDriveShare(text: string, driveFile: unknown, domain: string): DriveShare | null {
  if (!driveFile) return null;
  const file = driveAttachmentSchema.safeParse(driveFile).data;
  if (!file) return null;
  const url = text.match(ADDRESS)?.find((address) => {
    const target = parseDriveLink(address, domain);
    return target?.driveId === file.drive_id && target.itemId === file.id;
  });
  if (!url) return null;
  const head = `${file.name}\n\n`;
  const tail = `\n\n${url}`;
  if (text === head + url) return { file, url, note: '' };
  const isComposed = text.length >= head.length + tail.length && text.startsWith(head) && text.endsWith(tail);
  return { file, url, note: isComposed ? text.slice(head.length, -tail.length) : null };
}
