import type { MouseEvent, ReactNode } from 'react';
import { LinkText } from '../../foundation/messageText/LinkText';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { isInAppChatLink, type OpenUrl } from './linkify';

interface MessageLinkProps {
  href: string;
  domain: string;
  openUrl?: OpenUrl;
  /** Set for a reference such as "task #12", which the app has turned into a link. */
  'data-detected'?: 'reference';
  children: ReactNode;
}

/**
 * Opens a link in the browser. Does nothing for a relative URL, because the window's navigation guard opens it on the
 * company's website.
 */
function openOutside(event: MouseEvent<HTMLAnchorElement>): void {
  const address = event.currentTarget.getAttribute('href') ?? '';
  if (!/^[a-z][a-z0-9+.-]*:/i.test(address)) return;
  event.preventDefault();
  void openInBrowser(address);
}

/**
 * A link in a message. Links to the company's own pages open in the app if it supports them, and all others in the
 * browser.
 */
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
