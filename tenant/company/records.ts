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
  /** Its members are those of a directory group: nobody adds or removes others by hand. */
  followsGroup: boolean;
  /** The assistant may speak up there unasked. */
  hasProactiveHelp: boolean;
  archivedAt: number | null;
  deleted: { at: number; by: Person } | null;
  createdAt: number;
  createdBy: Person;
  /** Who may do what, by code: `im_permission` and the like. */
  permissions: Record<string, string>;
  members: Map<number, Membership>;
  /** Oldest first, thread replies included; ids grow with them. */
  messages: Message[];
}

export interface Message {
  id: number;
  room: Room;
  author: Person;
  /** With mentions in their markup. */
  text: string;
  createdAt: number;
  editedAt: number | null;
  clientUuid: string | null;
  /** The message replied to: the root of the thread, or the one quoted. */
  parent: Message | null;
  inThread: boolean;
  /** The thread below this message, oldest first. */
  replies: Message[];
  /** A thread reply that doesn't show in the room itself. */
  threadOnly: boolean;
  ask: 'important' | 'read_receipt' | null;
  /** Person to the time of their acknowledgement. */
  acknowledged: Map<number, number>;
  /** Emoji to the people who gave it. */
  reactions: Map<string, number[]>;
  files: StoredFile[];
  pinned: { at: number; by: Person } | null;
  followers: Set<number>;
  /** Person to the last reply they have read in this message's thread. */
  threadReads: Map<number, number>;
  system: { kind: string; params: Record<string, unknown> } | null;
  forwardedFrom: { message: Message; note: string } | null;
  linkPreview: LinkPreview | null;
  /** Further fields of its payload, as the feature that made the message gives them: a poll, a transcript. */
  extras: ((viewer: Person | null) => Record<string, unknown>) | null;
}

/** A link's preview as the server sends it. */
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
  /** Drawn or written when first asked for; empty until an upload has arrived. */
  bytes: () => Buffer;
}
