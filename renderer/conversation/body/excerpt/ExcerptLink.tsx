/*
 * Draws a markdown link once its address is complete, and plain text otherwise. The domain and the
 * click handler come from `MessageLinkContext`; without a handler, the browser follows the link.
 */
import { type MouseEvent, type ReactNode, useContext } from 'react';
import { MessageLinkContext } from './MessageLinkContext';

/** The address in full; null when a link without its host has none to belong to. */
function resolveAddress(href: string | undefined, domain: string | undefined): string | null {
  if (!href) return null;
  if (/^[a-z][a-z0-9+.-]*:/i.test(href)) return href;
  return domain ? (URL.parse(href, domain.includes('://') ? domain : `https://${domain}`)?.href ?? null) : null;
}

export function MarkdownLink({ href, children }: { href?: string; children?: ReactNode }) {
  const { domain, onOpenLink } = useContext(MessageLinkContext);
  const address = resolveAddress(href, domain);
  if (!address) return <span>{children}</span>;
  const open = (event: MouseEvent) => {
    // Comes before the check for a handler, so that elements around the link don't receive the
    // click in either case.
    event.stopPropagation();
    if (!onOpenLink) return;
    event.preventDefault();
    onOpenLink(address);
  };
  return (
    <a href={address} target="_blank" rel="noopener noreferrer" onClick={open}>
      {children}
    </a>
  );
}
