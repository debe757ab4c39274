import { parseDriveLink } from '../../links/inAppLinks';
import { type DriveAttachment, driveAttachmentSchema } from '../../server/apiSchemas/drive';

/** A file of the drive, as a message shares it. */
export interface DriveShare {
  file: DriveAttachment;
  url: string;
  /** What the sender wrote with it, which may be empty; null where the text says more than the card does. */
  note: string | null;
}

const ADDRESS = /https?:\/\/[^\s<>]+/gi;

/** Null for a message that shares no file of the drive. */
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
