import { isValidElement, type ReactNode } from 'react';
import { currentDomain } from '../addresses';
import { isTenantUrl, readAddress } from '../isTenantUrl';

/** Signs that turn round what follows them, so that a text reads otherwise than it is written. */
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

/** Whom a mail would go to whose link shows somebody else's address. */
function hiddenRecipient(text: string, path: string): string | null {
  const recipient = decoded(path).trim();
  const isAnother = (shown: string) => shown.toLowerCase() !== recipient.toLowerCase();
  return TURNING.test(text) || text.match(MAIL_ADDRESS)?.some(isAnother) ? recipient : null;
}

/**
 * Where a link leads whose text names another host; null for one that hides nothing. The company's own pages deceive nobody,
 * and their links are often named after a file, which reads like a host.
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
  // Marks that nobody sees could part a name, and several signs look like its dots.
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
  /** What people read there, where the children draw it themselves. */
  label?: string;
  children: ReactNode;
}

/**
 * What a link shows: whoever would be misled learns where it leads before they open it. Marks in the text that turn its
 * direction round leave the host as it is.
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
