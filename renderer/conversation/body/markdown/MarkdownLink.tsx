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

/**
 * A footnote number. Scrolls to the note in the same message, because notes in other messages have the same numbers.
 */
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

/**
 * Renders a link of a message in its conversation for the markdown library. Mentions, phone numbers and times are such
 * links too, with prefixes such as `mention:`.
 */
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
  // `messageUrlTransform` removes unsafe URLs. Only the text of such a link is shown.
  if (!href) return children;
  if (href.startsWith('#')) return <NoteLink href={href}>{children}</NoteLink>;
  return (
    <MessageLink href={href} domain={domain} openUrl={openUrl}>
      {children}
    </MessageLink>
  );
}

/** Returns the complete URL. Null for a relative URL when the company's domain is unknown. */
function resolveAddress(href: string | undefined, domain: string | undefined): string | null {
  if (!href) return null;
  if (/^[a-z][a-z0-9+.-]*:/i.test(href)) return href;
  return domain ? (URL.parse(href, domain.includes('://') ? domain : `https://${domain}`)?.href ?? null) : null;
}

/**
 * A link in a message that is shown outside its conversation. A click on such a message opens the conversation, so
 * clicks on the link must not reach the message.
 */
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
