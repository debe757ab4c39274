import type { Attachment, LinkPreview, Message } from '../../server/chatAdapters/records';

/**
 * These patterns match lines that are added to a message when a user shares something, for example a plan. Remove
 * spaces around the line first.
 */
export const MARKDOWN_LINK_LINE = /^\[([^\]\r\n]*)\]\((https?:\/\/[^\s)]+)\)$/;
export const SHARED_BY_LINE = /^_Shared by (.+) from ([^·]*?) · (.*)_$/;
export const BARE_URL_LINE = /^https?:\/\/\S+$/i;

const withoutSlashes = (url: string) => url.trim().replace(/(?<!\/)\/+$/, '');

export const sameUrl = (one: string, other: string): boolean => withoutSlashes(one) === withoutSlashes(other);

/**
 * Returns the part after " · ", or null. The site name of a link preview contains the kind of the linked item there,
 * for example "report".
 */
export function labelAfterSeparator(text: string): string | null {
  const place = text.indexOf(' · ');
  return (place >= 0 && text.slice(place + 3).trim()) || null;
}

/** Returns the link preview if it has the same link as the shared record. Otherwise null. */
export const previewForShared = (
  shared: { url: string } | null | undefined,
  preview: LinkPreview | null | undefined,
): LinkPreview | null => (shared && preview && sameUrl(shared.url, preview.url) ? preview : null);

/** True for a recorded voice message, false for an audio file that somebody attached. */
export function isVoiceNote(
  { transcript, isPushToTalk }: Partial<Pick<Message, 'transcript' | 'isPushToTalk'>>,
  attachment: Partial<Attachment> | null | undefined,
): boolean {
  if (!attachment) return false;
  const isSound = attachment.contentType?.toLowerCase().startsWith('audio/') || attachment.mediaType === 'audio';
  const hasLength = typeof attachment.durationMs === 'number' && attachment.durationMs > 0;
  return Boolean(isSound && (transcript || isPushToTalk === true || hasLength));
}
