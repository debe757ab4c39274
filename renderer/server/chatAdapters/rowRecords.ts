/*
 * Declares only types, so nothing here runs. They are the shapes into which converters such as
 * `toThreadCard` and `toOwnStatus` turn the server's loosely typed payloads. A nullable field
 * always has its key and uses null for a value that is absent, while an optional field may lack
 * the key altogether, so readers must treat the two differently. Small types are shared: `Replier`
 * appears in the thread types, `ChannelRow` extends `SimilarChannel`, and `ImportCandidate`
 * extends `ImportPerson`.
 */
import type { MentionTags } from '../../foundation/messageText/mentionMarkup';
import type { PersonRef } from './messageBlocks';
import type { ChannelLook, PermissionCodes, RoomKind, ThreadMessage } from './records';

/**
 * A person in the list of those who replied. `applyThreadReply` compares people by `id` alone, so
 * the same ID must not stand for two people.
 */
export interface Replier {
  id: number;
  name: string;
  avatarUrl: string | null;
}

/** The line with the number of replies, shown below the first message of a thread. */
export interface ThreadSummary {
  replyCount: number;
  /**
   * Null when no time is known. `applyThreadReply` keeps the later of this time and the new
   * reply's time.
   */
  lastReplyAt: number | null;
  /** The users who have replied, the latest one first. */
  repliers: Replier[];
  /**
   * `applyThreadReply` turns this on when the user's own reply arrives, and never turns it off.
   */
  following: boolean;
}

/**
 * A thread summary that arrives together with a reply, addressed by the ID of the thread's first
 * message. It has no `following`, because `toParentThreadLine` drops that field, so an update from
 * it must leave the stored value alone.
 */
export interface ParentThreadLine {
  rootServerId: number;
  /**
   * Never negative when it comes from `toParentThreadLine`, which raises lower numbers to 0.
   */
  replyCount: number;
  lastReplyAt: number | null;
  repliers: Replier[];
}

export interface ThreadReplyPreview {
  serverId: number;
  userId: number | null;
  userName: string;
  userImage: string | null;
  /**
   * The text after `splitMentionTags` has taken the mentions apart. It is made from an empty body
   * when `bodyMasked` is true, so check that flag before treating the reply as one without text.
   */
  message: string;
  mentionTags: MentionTags;
  bodyMasked: boolean;
  hasAttachments: boolean;
  isSystemMsg: boolean;
  isAiAuthor: boolean;
  createdAt: number | null;
}

/**
 * An entry of the list of followed threads. `root` can't be null: `toThreadCard` returns no card
 * at all when it can't read the first message.
 */
export interface ThreadCard {
  rootServerId: number;
  /**
   * Never 0 in a card from `toThreadCard`, which takes the ID from the first message if the
   * entry's room has none.
   */
  roomId: number;
  roomName: string;
  roomIsPublic: boolean;
  roomLook: ChannelLook | null;
  root: ThreadMessage;
  replyCount: number;
  /**
   * A number here, whereas `unread` in `MentionRow` is a yes-or-no value.
   */
  unread: number;
  lastReplyAt: number | null;
  repliers: Replier[];
  latestReplies: ThreadReplyPreview[];
}

/**
 * `id` belongs to the row and `messageId` to the message, so the two can't be swapped. `roomKind`
 * can be null even though `roomId` is required.
 */
export interface MentionRow {
  id: number;
  messageId: number;
  roomId: number;
  roomAccessible: boolean;
  senderId: number | null;
  senderName: string;
  senderAvatarUrl: string | null;
  text: string;
  createdAt: number;
  roomName: string;
  roomKind: RoomKind | null;
  unread: boolean;
  threadRootId: number | null;
  threadOnly: boolean;
}

export interface PinnedItem {
  serverId: number;
  roomId: number;
  message: ThreadMessage;
  text: string;
  hasAttachments: boolean;
  pinnedAt: number | null;
  pinnedBy: PersonRef | null;
}

/**
 * The message ID is required but the room is not, so code that opens the message has to handle a
 * null `roomId`.
 */
export interface SavedRow {
  id: number;
  messageId: number;
  savedAt: number | null;
  available: boolean;
  roomId: number | null;
  roomName: string;
  roomKind: RoomKind | null;
  authorName: string;
  authorPhoto: string | null;
  text: string;
  hasAttachments: boolean;
}

/**
 * Both the room and the message can be null here, unlike in `SavedRow`, where `messageId` is
 * always a number.
 */
export interface ReminderRow {
  id: number;
  remindAt: number | null;
  roomId: number | null;
  messageId: number | null;
  available: boolean;
  authorName: string;
  authorPhoto: string | null;
  text: string;
  hasAttachments: boolean;
}

export interface UnreadRow {
  messageId: number;
  senderId: number | null;
  senderName: string;
  senderAvatarUrl: string | null;
  text: string;
  attachmentName: string;
  createdAt: number;
}

/**
 * `avatarUrl` is a plain string here, while `Replier` uses null for a missing photo. Code shared
 * by the two must accept both.
 */
export interface AckPerson {
  id: number;
  name: string;
  avatarUrl: string;
  ackedAt: number | null;
}

export interface AckReport {
  messageId: number;
  ackType: string | null;
  acknowledged: AckPerson[];
  pending: AckPerson[];
}

/**
 * `memberCount` can be null, which is not the same as a count of 0.
 */
export interface SimilarChannel {
  id: number;
  name: string;
  isPublic: boolean;
  look: ChannelLook | null;
  joined: boolean;
  memberCount: number | null;
}

/** A row of the channel browser. */
export interface ChannelRow extends SimilarChannel {
  topic: string;
  archived: boolean;
  /** Why the user may not join. */
  joinRestriction: string | null;
  /** The server's payload. A chat is created from it when the user opens the channel. */
  raw: Readonly<Record<string, unknown>>;
}

export interface DeletedRoomRow {
  id: number;
  name: string;
  kind: RoomKind;
  memberCount: number | null;
  /** Names of the first few members, shown when the room has no name. */
  participants: string[];
  deletedAt: number | null;
  deletedBy: PersonRef | null;
  /**
   * Null is a third state next to true and false here, and also in `canRestore` and `isPublic`. A
   * plain truth test would merge null with false.
   */
  legalHold: boolean | null;
  restorableUntil: number | null;
  canRestore: boolean | null;
  isPublic: boolean | null;
  look: ChannelLook | null;
  displayName: string | null;
}

/** The emoji and colour that the server suggests for a new channel. */
export interface AvatarSuggestion {
  avatar: { emoji: string | null; color: string };
  emojiChoices: string[];
}

export interface ServerRefusal {
  code: string | null;
  message: string | null;
}

/**
 * The signed-in user's status. Unlike `PersonStatus`, it always has the key `dndUntil`, with null
 * for no end time.
 */
export interface OwnStatus {
  emoji: string | null;
  text: string | null;
  expiresAt: number | null;
  /**
   * Can be true while `dndUntil` is null, when do-not-disturb is on without an end time.
   */
  dnd: boolean;
  dndUntil: number | null;
  outOfOffice: boolean;
  /**
   * `toOwnStatus` sets this only if the status has an emoji or a text, so a missing value doesn't
   * mean that the payload had no time.
   */
  updatedAt?: number;
}

export interface PersonStatus {
  userId: number;
  emoji: string | null;
  text: string | null;
  expiresAt: number | null;
  dnd: boolean;
  /** When do-not-disturb ends. Missing if the server doesn't send it. */
  dndUntil?: number;
  outOfOffice: boolean;
}

export interface IdName {
  id: number;
  name: string;
}

export interface OnShiftPerson {
  id: number;
  name: string;
  avatarUrl: string;
  location: IdName | null;
  role: string | null;
  shiftStartsAt: number | null;
  shiftEndsAt: number | null;
  shiftTimeZone: string | null;
}

export interface Option {
  value: string;
  label: string;
}

/**
 * A closed set, so a new status has to be added here before `ScheduledMessage` can carry it.
 */
type ScheduledMessageStatus = 'scheduled' | 'sending' | 'sent' | 'failed' | 'cancelled';

export interface ScheduledMessage {
  id: number;
  roomId: number | null;
  /** The text with the markup of mentions. `text` is the readable version. */
  body: string;
  text: string;
  sendAt: number | null;
  status: ScheduledMessageStatus;
  error: string | null;
  parentMessageId: number | null;
  sentMessageId: number | null;
}

/** The files that users may send. Extensions are in lower case, with their dot. */
export interface AttachmentRules {
  allowedExtensions: string[];
  refusedExtensions: Record<string, string>;
  unsupportedExtensionMessage: string;
}

export interface ImportPerson {
  id: number;
  name: string;
  detail: string;
}

/**
 * A person who might match a row of the list, with the extra fields that tell whether this person
 * can be picked.
 */
export interface ImportCandidate extends ImportPerson {
  available: boolean;
  reasonCode: string | null;
  reason: string;
  hinted: boolean;
}

/**
 * `not_found` is spelled `notFound` in the `counts` of `MemberImportPreview`, so a status can't be
 * used directly as a key there.
 */
export type ImportRowStatus = 'ready' | 'pick' | 'not_found' | 'unavailable';

/**
 * `person` is a single nullable match, while `candidates` is always an array and may be empty.
 */
export interface ImportRow {
  index: number;
  status: ImportRowStatus;
  given: { name: string; email: string; employeeId: string; list: string };
  person: ImportPerson | null;
  reasonCode: string | null;
  reason: string;
  candidates: ImportCandidate[];
}

export interface ImportPhoto {
  status: 'ready' | 'failed';
  signedId: string;
  url: string;
  host: string;
  looksDefault: boolean;
  reason: string;
}

/** The people in an imported list, and the new or existing room to which they would be added. */
export interface MemberImportPreview {
  rows: ImportRow[];
  counts: {
    ready: number;
    pick: number;
    notFound: number;
    unavailable: number;
    duplicates: number;
    found: number;
  };
  truncated: boolean;
  maxPeople: number;
  lists: { name: string; count: number }[];
  list: {
    name: string;
    channelName: string;
    channelNameError: string;
    description: string;
    /**
     * The empty string is a permitted value besides the two real ones, as in `roomType` below.
     * Handle it explicitly instead of treating whatever isn't `public` as private.
     */
    visibility: 'public' | 'private' | '';
    source: string;
    copiedFrom: string;
  };
  settings: {
    carried: { key: string; setting: string; choice: string }[];
    notCarried: { label: string; value: string; reason: string }[];
    values: PermissionCodes;
  } | null;
  photo: ImportPhoto | null;
  conversation: {
    for: 'room' | 'new';
    groupMemberLimit: number;
    canCreateChannels: boolean;
    roomType: 'group' | 'channel' | '';
    memberCount: number;
  };
}
