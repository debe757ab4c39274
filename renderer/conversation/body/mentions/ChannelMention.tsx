/*
 * Draws a channel mention inside a message. ChannelMention combines the channel's data from the
 * store with the name and the channel list that it gets as props, and passes the resolved result
 * to ChannelMentionLabel. That component picks between plain text, a label with a lock, a label
 * without a link and a link.
 */
import { Lock } from 'lucide-react';
import { useMemo } from 'react';
import { shallowEqual, useSelector } from 'react-redux';
import { Icon } from '../../../foundation/controls/Icon';
import { urlScheme } from '../../../foundation/identity/appIdentity';
import {
  channelInfoFromChats,
  channelMentionLabel,
  positiveIdOrNull,
  type ResolvedChannel,
  resolveChannelMention,
} from '../../../foundation/messageText/channelMentions';
import type { RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import type { KnownChannel } from '../../../server/chatAdapters/records';
import type { OpenUrl } from '../linkify';

interface ChannelMentionProps {
  id: number;
  /**
   * The channel's name as written in the message. Shown if the current name is unknown, but not for a private channel.
   */
  label: string;
  mentionChannels?: readonly KnownChannel[] | null;
  domain: string;
  onOpen?: OpenUrl;
}

interface ChannelMentionLabelProps {
  view: ResolvedChannel;
  href?: string;
  onOpen?: OpenUrl;
}

function ChannelMentionLabel({ view, href, onOpen }: ChannelMentionLabelProps) {
  const text = channelMentionLabel(view);
  if (view.kind === 'unknown') return text;
  if (view.kind === 'private') {
    return (
      <span className="mention-label" title={translator.__('chat_channel_mention_private_hint')}>
        <Icon icon={Lock} size={12} /> {text}
      </span>
    );
  }
  // Without an address or a click handler, the name stays a label that can't be clicked.
  if (!href || !onOpen) return <span className="mention-label">{text}</span>;
  return (
    <a
      className="mention-label"
      href={href}
      onClick={(event) => {
        // Stops the browser from following the app link itself and keeps the click from React
        // handlers further up, so that `onOpen` decides what happens.
        event.preventDefault();
        event.stopPropagation();
        onOpen(href, event);
      }}
    >
      {text}
    </a>
  );
}

/** A mentioned channel with its current name. It is a link if the user may open the channel. */
export function ChannelMention({ id, label, mentionChannels, domain, onOpen }: ChannelMentionProps) {
  // With shallowEqual, the previous object is kept while its fields are equal, so other changes in
  // the chats don't make the memo below run again.
  const current = useSelector((state: RootState) => channelInfoFromChats(state.chats, id), shallowEqual);
  const view = useMemo(
    () => resolveChannelMention(id, label, mentionChannels, () => current),
    [id, label, mentionChannels, current],
  );
  // Stays undefined for an empty domain or an ID that isn't positive, and the label is then drawn
  // without a link.
  const href = domain && positiveIdOrNull(id) ? `${urlScheme}://${domain}/apps/chat/rooms/${id}` : undefined;
  return <ChannelMentionLabel view={view} href={href} onOpen={onOpen} />;
}
