import type { Attachment, LinkPreview, Message } from '../../server/chatAdapters/records';

/** Lines by which other features tell of what they share; each pattern takes a whole trimmed line. */
export const MARKDOWN_LINK_LINE = /^\[([^\]\r\n]*)\]\((https?:\/\/[^\s)]+)\)$/;
export const SHARED_BY_LINE = /^_Shared by (.+) from ([^·]*?) · (.*)_$/;
export const BARE_URL_LINE = /^https?:\/\/\S+$/i;

const withoutSlashes = (url: string) => url.trim().replace(/(?<!\/)\/+$/, '');

export const sameUrl = (one: string, other: string): boolean => withoutSlashes(one) === withoutSlashes(other);

/** The site of a link preview ends in the kind of what it shows. */
export function labelAfterSeparator(text: string): string | null {
  const place = text.indexOf(' · ');
  return (place >= 0 && text.slice(place + 3).trim()) || null;
}

/** The preview, when it shows the same thing as the card of a shared record. */
export const previewForShared = (
  shared: { url: string } | null | undefined,
  preview: LinkPreview | null | undefined,
): LinkPreview | null => (shared && preview && sameUrl(shared.url, preview.url) ? preview : null);

/** A recording of somebody's voice, rather than a sound file that they sent. */
export function isVoiceNote(
  { transcript, isPushToTalk }: Partial<Pick<Message, 'transcript' | 'isPushToTalk'>>,
  attachment: Partial<Attachment> | null | undefined,
): boolean {
  if (!attachment) return false;
  const isSound = attachment.contentType?.toLowerCase().startsWith('audio/') || attachment.mediaType === 'audio';
  const hasLength = typeof attachment.durationMs === 'number' && attachment.durationMs > 0;
  return Boolean(isSound && (transcript || isPushToTalk === true || hasLength));
}
