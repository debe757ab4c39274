import { createContext } from 'react';
import type { MentionNamer, MentionTags } from '../../../foundation/messageText/mentionMarkup';
import type { KnownChannel, Person } from '../../../server/chatAdapters/records';
import type { DetectionContext } from '../detected/DetectedItem';
import type { OpenUrl } from '../linkify';

/** Data for the links and mentions in a message, for example the names of the mentioned people. */
interface MarkdownContext {
  mentionTags: MentionTags;
  mentionNamer: MentionNamer | null;
  domain: string;
  currentUser: Partial<Pick<Person, 'id' | 'mention'>> | null;
  openUrl: OpenUrl;
  mentionChannels?: readonly KnownChannel[] | null;
  /** Channel names as written in the message, keyed by channel ID. */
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
