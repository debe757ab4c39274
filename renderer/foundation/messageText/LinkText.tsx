import { isValidElement, type ReactNode } from 'react';
import { currentDomain } from '../addresses';
import { isTenantUrl, readAddress } from '../isTenantUrl';

/**
 * Control characters that change the direction of the text after them. A link could use them to look like another one.
 */
const TURNING = /[\u202a-\u202e\u2066-\u2068]/;
const MAIL_ADDRESS = /[^\s<>()[\]:;,"]{1,64}@[\p{L}\d.-]{1,255}[\p{L}\d]/gu;
const SHOWN_HOST = /(?:[\p{L}\d-]{1,63}\.){1,9}\p{L}{2,}(?![\p{L}\d-])/u;

function textOf(content: ReactNode): string {
  if (Array.isArray(content)) return content.map(textOf).join('');
  if (isValidElement<{ children?: ReactNode }>(content)) return textOf(content.props.children);
  return typeof content === 'string' || typeof content === 'number' ? String(content) : '';
}

function decoded(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

/**
 * Returns the recipient of a mail link if the link's text shows another address, or contains characters that change its
 * direction (`TURNING`). Otherwise null.
 */
function hiddenRecipient(text: string, path: string): string | null {
  const recipient = decoded(path).trim();
  const isAnother = (shown: string) => shown.toLowerCase() !== recipient.toLowerCase();
  return TURNING.test(text) || text.match(MAIL_ADDRESS)?.some(isAnother) ? recipient : null;
}

/**
 * Returns the host of a link, or the recipient of a mail link, if the text shows another one or contains characters
 * that change its direction (`TURNING`). Otherwise null. Links to the company's own pages are trusted, because their
 * text is often a file name, which looks like a host.
 */
export function hiddenHost(content: ReactNode, address: string): string | null {
  const target = URL.parse(address);
  const text = textOf(content);
  if (target?.protocol === 'mailto:') return hiddenRecipient(text, target.pathname);
  if (!target || !/^https?:$/.test(target.protocol) || isTenantUrl(address, currentDomain())) return null;
  if (TURNING.test(text)) return target.host;
  const isAnother = (word: string) => {
    const shown = readAddress(SHOWN_HOST.exec(word)?.[0])?.host.replace(/^www\./, '');
    return shown !== undefined && !`.${target.hostname}`.endsWith(`.${shown}`);
  };
  // Invisible characters can split a host name, and some characters only look like dots. They are replaced, so that the
  // host name is found.
  return text
    .replace(/[\p{Cf}\p{Default_Ignorable_Code_Point}]/gu, '')
    .normalize('NFKC')
    .replaceAll('。', '.')
    .split(/\s+/)
    .some(isAnother)
    ? target.host
    : null;
}

interface LinkTextProps {
  address: string;
  /** The visible text. Only needed if `children` contains components, because their text can't be read here. */
  label?: string;
  children: ReactNode;
}

/**
 * The text of a link. If the text names another host than the address, the real host is added in brackets. `bdi` keeps
 * the real host readable if the text contains control characters.
 */
export function LinkText({ address, label, children }: LinkTextProps) {
  const host = hiddenHost(label ?? children, address);
  return host ? (
    <>
      {children} (<bdi>{host}</bdi>)
    </>
  ) : (
    children
  );
}
