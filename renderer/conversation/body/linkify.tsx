import type { MouseEvent } from 'react';
import { isTenantUrl, readAddress } from '../../foundation/isTenantUrl';
import { type Content, replaceText } from './content';

export { KLIPY_GIF_PATTERN } from '../../foundation/messageText/gifLinks';

/** Opens a link from a message: in the app if it supports the page, and otherwise in the browser. */
export type OpenUrl = (address: string, event: MouseEvent<HTMLElement>) => void;

/** A link that begins with one of these is used as written. Any other link gets `https://` in front. */
export const LINK_SCHEMES = ['https', 'http', 'ftp', 'sftp', 'smtp', 'pop3', 'imap', 'ssh', 'telnet', 'rdp'] as const;

/**
 * True for links to the company's own pages, which open in the app if it supports them. False for calls and shared
 * screens, which open in the browser like all other links.
 */
export function isInAppChatLink(address: string, domain: string): boolean {
  if (!isTenantUrl(address, domain) || address.includes('/msc/')) return false;
  return !/^\/ds(?![\w-])/.test(readAddress(address)?.pathname ?? '');
}

export const longestFirst = (texts: readonly string[]): string[] =>
  [...new Set(texts)].sort((one, other) => other.length - one.length);

export function linkifyEmails(content: Content, emails: readonly string[] | null | undefined): Content {
  let linked = content;
  for (const email of longestFirst(emails ?? [])) {
    linked = replaceText(linked, email, (_email, place) => (
      <a key={`${email}-${place}`} href={`mailto:${email}`} target="_blank" rel="noopener noreferrer">
        {email}
      </a>
    ));
  }
  return linked;
}

export const escapeRegExpText = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);
