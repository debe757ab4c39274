import { isValidElement, type ReactNode } from 'react';
import { readAddress } from '../isTenantUrl';

const SHOWN_HOST = /(?:[\p{L}\d-]+\.)+\p{L}{2,}(?=[/:?#@\s]|$)/u;

function textOf(content: ReactNode): string {
  if (Array.isArray(content)) return content.map(textOf).join('');
  if (isValidElement<{ children?: ReactNode }>(content)) return textOf(content.props.children);
  return typeof content === 'string' || typeof content === 'number' ? String(content) : '';
}

/** Where a link leads whose text names another host; null for one that hides nothing. */
export function hiddenHost(content: ReactNode, address: string): string | null {
  const shown = readAddress(SHOWN_HOST.exec(textOf(content))?.[0])?.host.replace(/^www\./, '');
  const target = URL.parse(address);
  if (!shown || !target || !/^https?:$/.test(target.protocol)) return null;
  return target.hostname === shown || target.hostname.endsWith(`.${shown}`) ? null : target.host;
}

/** What a link shows: whoever would be misled learns where it leads before they open it. */
export function LinkText({ address, children }: { address: string; children: ReactNode }) {
  const host = hiddenHost(children, address);
  return host ? (
    <>
      {children} ({host})
    </>
  ) : (
    children
  );
}
