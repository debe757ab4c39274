import { type MouseEvent, type ReactNode, useContext } from 'react';
import { parseDetectedLink } from '../../../foundation/messageText/detectedItemsPlugin';
import { LinkText } from '../../../foundation/messageText/LinkText';
import { tagOf } from '../../../foundation/messageText/mentionMarkup';
import { DetectedItem } from '../detected/DetectedItem';
import { MessageLink } from '../MessageLink';
import { ChannelMention } from '../mentions/ChannelMention';
import { MentionLabel } from '../mentions/MentionLabel';
import { isOwnMention } from '../mentions/mentionTokens';
import { MessageLinkContext } from './MessageLinkContext';
import { MessageMarkdownContext } from './MessageMarkdownContext';

interface MarkdownLinkProps {
  href?: string;
  children?: ReactNode;
}

/** Leads from a number to its footnote and back. Each message counts its own from 1, so only this one is looked through. */
function NoteLink({ href, children }: { href: string; children: ReactNode }) {
  const open = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    const notes = event.currentTarget.closest('[dir="auto"]')?.querySelectorAll('[id]') ?? [];
    const note = [...notes].find(({ id }) => `#${id}` === href);
    note?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  };
  return (
    <a href={href} onClick={open}>
      {children}
    </a>
  );
}

const textOf = (children: ReactNode): string => (Array.isArray(children) ? children.join('') : String(children ?? ''));

/** Whatever markdown takes for a link: people, channels and detected items have addresses of their own kinds. */
export function MarkdownLink({ href = '', children }: MarkdownLinkProps) {
  const context = useContext(MessageMarkdownContext);
  const { domain, openUrl, detected, mentionTags, mentionNamer, currentUser } = context;
  const item = detected && parseDetectedLink(href);
  if (item) return <DetectedItem {...item} context={detected} />;
  const [kind, key = ''] = href.split(':');
  if (kind === 'channel') {
    const { mentionChannels, channelLabels } = context;
    const channel = { id: Number(key), label: channelLabels[key] ?? '', mentionChannels, domain, onOpen: openUrl };
    return <ChannelMention {...channel} />;
  }
  if (kind === 'mention') {
    const person = { tag: tagOf(mentionTags, key), mentionKey: key, fallback: textOf(children) };
    return <MentionLabel {...person} isSelf={isOwnMention(key, currentUser)} mentionNamer={mentionNamer} />;
  }
  // An address that wasn't safe has been taken away.
  if (!href) return children;
  if (href.startsWith('#')) return <NoteLink href={href}>{children}</NoteLink>;
  return (
    <MessageLink href={href} domain={domain} openUrl={openUrl}>
      {children}
    </MessageLink>
  );
}

/** The address in full; null when a link without its host has none to belong to. */
function resolveAddress(href: string | undefined, domain: string | undefined): string | null {
  if (!href) return null;
  if (/^[a-z][a-z0-9+.-]*:/i.test(href)) return href;
  return domain ? (URL.parse(href, domain.includes('://') ? domain : `https://${domain}`)?.href ?? null) : null;
}

/** The same outside the conversation, where a click on the text around it does something else. */
export function ExcerptLink({ href, children }: MarkdownLinkProps) {
  const { domain, onOpenLink } = useContext(MessageLinkContext);
  const address = href?.startsWith('#') ? null : resolveAddress(href, domain);
  if (!address) return <span>{children}</span>;
  const open = (event: MouseEvent) => {
    event.stopPropagation();
    if (!onOpenLink) return;
    event.preventDefault();
    onOpenLink(address);
  };
  return (
    <a href={address} target="_blank" rel="noopener noreferrer" onClick={open}>
      <LinkText address={address}>{children}</LinkText>
    </a>
  );
}
