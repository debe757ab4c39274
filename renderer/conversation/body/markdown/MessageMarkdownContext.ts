import { createContext } from 'react';
import type { MentionNamer, MentionTags } from '../../../foundation/messageText/mentionMarkup';
import type { KnownChannel, Person } from '../../../server/chatAdapters/records';
import type { DetectionContext } from '../detected/DetectedItem';
import type { OpenUrl } from '../linkify';

/** What the links in a message need to know about the message and its reader. */
interface MarkdownContext {
  mentionTags: MentionTags;
  mentionNamer: MentionNamer | null;
  domain: string;
  currentUser: Partial<Pick<Person, 'id' | 'mention'>> | null;
  openUrl: OpenUrl;
  mentionChannels?: readonly KnownChannel[] | null;
  /** Keyed by channel ID: the channel's name in the message. */
  channelLabels: Readonly<Record<string, string>>;
  detected: DetectionContext | null;
}

export const MessageMarkdownContext = createContext<MarkdownContext>({
  mentionTags: {},
  mentionNamer: null,
  domain: '',
  currentUser: null,
  openUrl: () => {},
  channelLabels: {},
  detected: null,
});
