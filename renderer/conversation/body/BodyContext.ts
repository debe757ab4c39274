import type { MentionNamer, MentionTags } from '../../foundation/messageText/mentionMarkup';
import type { KnownChannel, Person } from '../../server/chatAdapters/records';
import type { DetectionContext } from './detected/DetectedItem';
import type { OpenUrl } from './linkify';

/** What the text of a message needs to know of the message, its reader and its row. */
export interface BodyContext {
  mentionTagsObj?: MentionTags | null;
  mentionNamer?: MentionNamer | null;
  domain: string;
  currentUser?: Partial<Pick<Person, 'id' | 'mention' | 'isRestricted'>> | null;
  openUrl: OpenUrl;
  mentionChannels?: readonly KnownChannel[] | null;
  /** Without it times, phone numbers and references stay plain text. */
  detected?: DetectionContext | null;
}
