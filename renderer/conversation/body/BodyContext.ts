import type { MentionNamer, MentionTags } from '../../foundation/messageText/mentionMarkup';
import type { KnownChannel, Person } from '../../server/chatAdapters/records';
import type { DetectionContext } from './detected/DetectedItem';
import type { OpenUrl } from './linkify';

/** What is needed to draw the text of a message. */
export interface BodyContext {
  mentionTagsObj?: MentionTags | null;
  mentionNamer?: MentionNamer | null;
  domain: string;
  currentUser?: Partial<Pick<Person, 'id' | 'mention' | 'isRestricted'>> | null;
  openUrl: OpenUrl;
  mentionChannels?: readonly KnownChannel[] | null;
  /** If missing, times, phone numbers and references are plain text. */
  detected?: DetectionContext | null;
}
