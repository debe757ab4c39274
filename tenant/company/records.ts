import type { PortraitSeed, ShiftSeed } from '../CompanySeed';

export interface OwnStatus {
  emoji: string | null;
  text: string | null;
  expiresAt: number | null;
  dndUntil: number | null;
  updatedAt: number;
}

export interface Person {
  id: number;
  name: string;
  email: string;
  title: string;
  password: string | null;
  refusal: 'locked' | 'deactivated' | null;
  admin: boolean;
  portrait: PortraitSeed | null;
  timeZone: string;
  shift: ShiftSeed | null;
  status: OwnStatus | null;
}

export type NotifyLevel = 'all' | 'mentions' | 'none';

export interface Membership {
  id: number;
  person: Person;
  admin: boolean;
  joinedAt: number;
  lastReadId: number;
  pinnedAt: number | null;
  muted: { until: number | null } | null;
  notifyLevel: NotifyLevel | null;
}

export type RoomKind = 'direct' | 'group' | 'channel';

export interface Room {
  id: number;
  kind: RoomKind;
  noteToSelf: boolean;
  name: string | null;
  topic: string | null;
  look: { emoji: string | null; color: string; source: 'chosen' | 'automatic' } | null;
  isPublic: boolean;
  /** True when the room has the members of a directory group. Users then can't add or remove anyone. */
  followsGroup: boolean;
  /** True when the assistant may write in this room without being asked. */
  hasProactiveHelp: boolean;
  archivedAt: number | null;
  deleted: { at: number; by: Person } | null;
  createdAt: number;
  createdBy: Person;
  /**
   * Keyed by permission, for example `im_permission`. B or Y: every member, G or N: admins of the room or the company,
   * S: only the company's admins.
   */
  permissions: Record<string, string>;
  members: Map<number, Membership>;
  /** Oldest first, so that ids increase. Includes replies in threads. */
  messages: Message[];
}

export interface Message {
  id: number;
  room: Room;
  author: Person;
  /** Mentions are stored as markup, for example "@[Lena Fischer](mention:2)". */
  text: string;
  createdAt: number;
  editedAt: number | null;
  clientUuid: string | null;
  /** The message to which this one replies: the first message of its thread, or the quoted message. */
  parent: Message | null;
  inThread: boolean;
  /** Replies in this message's thread, oldest first. */
  replies: Message[];
  /** True for a thread reply that doesn't appear in the room itself. */
  threadOnly: boolean;
  ask: 'important' | 'read_receipt' | null;
  /** Time at which each person has confirmed the message, keyed by person id. */
  acknowledged: Map<number, number>;
  /** Ids of the people who reacted, keyed by emoji. */
  reactions: Map<string, number[]>;
  files: StoredFile[];
  pinned: { at: number; by: Person } | null;
  followers: Set<number>;
  /** Id of the last reply that a person has read in this message's thread, keyed by person id. */
  threadReads: Map<number, number>;
  system: { kind: string; params: Record<string, unknown> } | null;
  forwardedFrom: { message: Message; note: string } | null;
  linkPreview: LinkPreview | null;
  /** Returns additional fields that clients receive with the message, for example a poll or a transcript. */
  extras: ((viewer: Person | null) => Record<string, unknown>) | null;
}

/** Previews are sent to clients unchanged, so the fields have the names that clients expect. */
export interface LinkPreview {
  url: string;
  title: string;
  description: string;
  site_name: string;
}

export interface StoredFile {
  id: number;
  name: string;
  type: string;
  kind: 'image' | 'gif' | 'video' | 'file';
  width?: number;
  height?: number;
  durationMs?: number;
  state: 'pending' | 'ready' | 'failed';
  /** Returns the content, which is created when it is first needed. Empty until an upload is complete. */
  bytes: () => Buffer;
}
