import type { Company } from '../company/Company';
import type { LinkPreview, Message } from '../company/records';
import { tellRoom } from './events';

const READS_PAGE_AFTER = 600;

/** Moving pictures are links too; they show as what they are. */
const findLink = (text: string) => /https?:\/\/[^\s<>()[\]]+/.exec(text)?.[0]?.replace(/[.,;:!?]+$/, '');
/** Clients show a card of their own for what lies in the drive. */
const isInDrive = (link: string) => new URL(link).pathname.startsWith('/apps/drive/');
const isPicture = (link: string) => /\.(gif|webp|png|jpe?g)$/i.test(new URL(link).pathname);

/** Nothing is fetched from here: the address itself tells what the page may be about. */
function previewOf(link: string): LinkPreview {
  const { host, pathname } = new URL(link);
  const words = decodeURIComponent(pathname.split('/').findLast(Boolean) ?? '').replace(/[-_]+/g, ' ');
  const title = words ? `${words[0]?.toUpperCase()}${words.slice(1)}` : host;
  return { url: link, title, description: `A page of ${host}.`, site_name: host };
}

export function setLinkPreview(company: Company, message: Message, preview: LinkPreview | null): void {
  message.linkPreview = preview;
  tellRoom(company, message.room, 'message:updated', {
    id: message.id,
    link_preview_only: true,
    link_preview: preview,
  });
}

/** The preview of a link follows its message, as from a server that has to read the page first. */
export function previewLater(company: Company, message: Message): void {
  const link = message.ask === 'read_receipt' ? undefined : findLink(message.text);
  if (!link || !URL.canParse(link) || isPicture(link) || isInDrive(link)) return;
  setTimeout(() => {
    if (company.messages.has(message.id)) setLinkPreview(company, message, previewOf(link));
  }, READS_PAGE_AFTER).unref();
}
