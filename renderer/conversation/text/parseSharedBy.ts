import { collapseSpaces } from '../../../common/collapseSpaces';
import { isTenantUrl } from '../../foundation/isTenantUrl';
import type { LinkPreview, SharedRecordTag } from '../../server/chatAdapters/records';
import { BARE_URL_LINE, labelAfterSeparator, MARKDOWN_LINK_LINE, SHARED_BY_LINE, sameUrl } from './messageLinkPatterns';

/** A record from another app, for example a plan, that was shared in a message. */
export interface SharedRecord {
  title: string | null;
  /** The sender's comment, which may be empty. */
  note: string;
  url: string;
  label: string | null;
}

interface ShareSources {
  tag?: SharedRecordTag | null;
  linkPreview?: LinkPreview | null;
}

const joined = (lines: readonly string[]) => lines.join('\n').trim();

/** True when the line is the record's title. The server may have shortened that title with "...". */
function repeatsTitle(line: string, title: string | null): boolean {
  if (!title) return false;
  const [written, known] = [collapseSpaces(line), collapseSpaces(title)];
  return written === known || (known.endsWith('...') && written.startsWith(known.slice(0, -3).trimEnd()));
}

/** Returns the record from another app that a message shares by a link in its last line. */
function parseLinkLine(lines: readonly string[], { tag, linkPreview }: ShareSources): SharedRecord | null {
  const url = lines.at(-1)?.trim() ?? '';
  if (!BARE_URL_LINE.test(url)) return null;
  const ownTag = tag && sameUrl(tag.url, url) ? tag : null;
  const preview = linkPreview?.fromShare && sameUrl(linkPreview.url, url) ? linkPreview : null;
  if (!ownTag && !preview) return null;
  const title = ownTag ? ownTag.title : (preview?.title ?? null);
  const others = lines.slice(0, -1);
  const first = others[0]?.trim() ?? '';
  const hasTitleLine = repeatsTitle(first, title);
  return {
    title: hasTitleLine ? first : title,
    note: joined(hasTitleLine ? others.slice(1) : others),
    url,
    label: ownTag ? ownTag.label : labelAfterSeparator(preview?.site ?? ''),
  };
}

/** Returns the record from another app, for example a plan, that a message shares. Null when there is none. */
export function parseSharedBy(text: unknown, domain: string, sources: ShareSources): SharedRecord | null {
  if (typeof text !== 'string' || !/https?:\/\//i.test(text)) return null;
  const lines = text.replace(/\r\n?/g, '\n').trim().split('\n');
  const footer = lines.at(-1)?.trim().match(SHARED_BY_LINE);
  const url = footer && lines.at(-2)?.trim().match(MARKDOWN_LINK_LINE)?.[2];
  if (!footer || !url) return parseLinkLine(lines, sources);
  if (!isTenantUrl(url, domain)) return null;
  const [title = '', ...note] = lines.slice(0, -2);
  return { title: title.trim() || null, note: joined(note), url, label: footer[3]?.trim() || null };
}
