import { createContext } from 'react';
import type { MentionNamer, MentionTags } from '../../../foundation/messageText/mentionMarkup';
import type { KnownChannel, Person } from '../../../server/chatAdapters/records';
import type { DetectionContext } from '../detected/DetectedItem';
import type { OpenUrl } from '../linkify';

/** What the links inside a message's markdown need to know of the message and of its reader. */
interface MarkdownContext {
  mentionTags: MentionTags;
  mentionNamer: MentionNamer | null;
  domain: string;
  currentUser: Partial<Pick<Person, 'id' | 'mention'>> | null;
  openUrl: OpenUrl;
  mentionChannels?: readonly KnownChannel[] | null;
  /** What the message calls each channel, by its id. */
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
