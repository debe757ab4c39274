import type { MentionNamer, MentionTags } from '../../foundation/messageText/mentionMarkup';
import type { KnownChannel, Person } from '../../server/chatAdapters/records';
import type { DetectionContext } from './detected/DetectedItem';
import type { OpenUrl } from './linkify';

export interface BodyContext {
  mentionTagsObj?: MentionTags | null;
  mentionNamer?: MentionNamer | null;
  domain: string;
  currentUser?: Partial<Pick<Person, 'id' | 'mention' | 'isRestricted'>> | null;
  openUrl: OpenUrl;
  mentionChannels?: readonly KnownChannel[] | null;
  /**
   * If set, times, phone numbers and references such as "task #12" can be clicked in the text. Otherwise, they stay
   * plain text.
   */
  detected?: DetectionContext | null;
}
