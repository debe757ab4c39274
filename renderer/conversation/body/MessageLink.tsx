import type { MouseEvent, ReactNode } from 'react';
import { LinkText } from '../../foundation/messageText/LinkText';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { isInAppChatLink, type OpenUrl } from './linkify';

interface MessageLinkProps {
  href: string;
  domain: string;
  openUrl?: OpenUrl;
  /** What the link was found to be, when nobody wrote it as one. */
  'data-detected'?: 'reference';
  children: ReactNode;
}

/** An address without its host is left to the window's own guard, which knows that it is meant at the tenant. */
function openOutside(event: MouseEvent<HTMLAnchorElement>): void {
  const address = event.currentTarget.getAttribute('href') ?? '';
  if (!/^[a-z][a-z0-9+.-]*:/i.test(address)) return;
  event.preventDefault();
  void openInBrowser(address);
}

/** A link that somebody wrote: one of the tenant opens in the window, any other outside. */
export function MessageLink({ href, domain, openUrl, children, ...mark }: MessageLinkProps) {
  const text = <LinkText address={href}>{children}</LinkText>;
  if (openUrl && isInAppChatLink(href, domain)) {
    return (
      <a href={href} {...mark} onClick={(event) => openUrl(href, event)}>
        {text}
      </a>
    );
  }
  return (
    <a href={href} {...mark} target="_blank" rel="noopener noreferrer" onClick={openOutside}>
      {text}
    </a>
  );
}
