import type { Company } from '../company/Company';
import type { LinkPreview, Message } from '../company/records';
import { notifyRoom } from './events';

const READS_PAGE_AFTER = 600;

/** Returns the first URL in a text, without trailing punctuation and Markdown marks. */
const findLink = (text: string) => /https?:\/\/[^\s<>()[\]]+/.exec(text)?.[0]?.replace(/[.,;:!?*_~]+$/, '');
/**
 * Links to the drive and to images get no preview, because clients already show drive files as cards, and GIFs as
 * images.
 */
const isInDrive = (link: string) => new URL(link).pathname.startsWith('/apps/drive/');
const isImage = (link: string) => /\.(gif|webp|png|jpe?g)$/i.test(new URL(link).pathname);

/** Makes up a preview from the URL, without loading the page. */
function previewOf(link: string): LinkPreview {
  const { host, pathname } = new URL(link);
  const words = decodeURIComponent(pathname.split('/').findLast(Boolean) ?? '').replace(/[-_]+/g, ' ');
  const title = words ? `${words[0]?.toUpperCase()}${words.slice(1)}` : host;
  return { url: link, title, description: `A page of ${host}.`, site_name: host };
}

export function setLinkPreview(company: Company, message: Message, preview: LinkPreview | null): void {
  message.linkPreview = preview;
  notifyRoom(company, message.room, 'message:updated', {
    id: message.id,
    link_preview_only: true,
    link_preview: preview,
  });
}

/** Adds the link preview after a delay, like a server that has to load the page first. */
export function previewLater(company: Company, message: Message): void {
  const link = message.ask === 'read_receipt' ? undefined : findLink(message.text);
  if (!link || !URL.canParse(link) || isImage(link) || isInDrive(link)) return;
  setTimeout(() => {
    if (company.messages.has(message.id)) setLinkPreview(company, message, previewOf(link));
  }, READS_PAGE_AFTER).unref();
}
