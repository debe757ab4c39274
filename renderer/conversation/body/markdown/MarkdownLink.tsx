import { type ReactNode, useContext } from 'react';
import { parseDetectedLink } from '../../../foundation/messageText/detectedItemsPlugin';
import { tagOf } from '../../../foundation/messageText/mentionMarkup';
import { DetectedItem } from '../detected/DetectedItem';
import { MessageLink } from '../MessageLink';
import { ChannelMention } from '../mentions/ChannelMention';
import { MentionLabel } from '../mentions/MentionLabel';
import { isOwnMention } from '../mentions/mentionTokens';
import { MessageMarkdownContext } from './MessageMarkdownContext';

interface MarkdownLinkProps {
  href?: string;
  children?: ReactNode;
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
  return (
    <MessageLink href={href} domain={domain} openUrl={openUrl}>
      {children}
    </MessageLink>
  );
}
