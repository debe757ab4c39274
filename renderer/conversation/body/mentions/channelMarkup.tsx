/*
 * Handles channel mentions that are written in a text as "#[name](channel:12)". One function
 * collects the written names by ID, one turns the mentions into Markdown links, and one replaces
 * them with ChannelMention elements in content that is drawn directly.
 */
import {
  channelMentionPattern,
  hasChannelMentions,
  positiveIdOrNull,
} from '../../../foundation/messageText/channelMentions';
import type { KnownChannel } from '../../../server/chatAdapters/records';
import { type Content, replaceText } from '../content';
import type { OpenUrl } from '../linkify';
import { ChannelMention } from './ChannelMention';

interface ChannelContext {
  mentionChannels?: readonly KnownChannel[] | null;
  domain: string;
  openUrl: OpenUrl;
}

const MARKUP = /(#\[[^\]]{1,1000}\]\(channel:\d+\))/;
/**
 * The "s" flag lets the name contain line breaks, which MARKUP allows too.
 */
const PARTS = /^#\[(.+)\]\(channel:(\d+)\)$/s;

/** Returns the names of the mentioned channels as written in the text, keyed by channel ID. */
export function channelLabelsFromText(text: string): Record<string, string> {
  const labels: Record<string, string> = {};
  if (!hasChannelMentions(text)) return labels;
  // If a channel is mentioned twice, the name that was written first is kept.
  for (const [, label = '', id = ''] of text.matchAll(channelMentionPattern)) labels[id] ??= label;
  return labels;
}

/**
 * The link text is just "#", so formatting marks in a channel name can't disturb the Markdown. The
 * names can be read separately with channelLabelsFromText.
 */
export const channelMarkupToLinks = (text: string): string =>
  hasChannelMentions(text) ? text.replace(channelMentionPattern, '[#](channel:$2)') : text;

export function channelMarkupToElements(
  content: Content,
  { mentionChannels, domain, openUrl }: ChannelContext,
): Content {
  return replaceText(content, MARKUP, (markup, place) => {
    const [, label = '', digits] = markup.match(PARTS) ?? [];
    const id = positiveIdOrNull(digits);
    // A mention without a usable ID stays in the text as it was written.
    if (!id) return markup;
    const channel = { id, label, mentionChannels, domain, onOpen: openUrl };
    return <ChannelMention key={`channel-${place}`} {...channel} />;
  });
}
