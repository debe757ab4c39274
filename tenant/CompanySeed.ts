import type { Repeat } from './calendar/events';
import type { Talk } from './demoData/talks';
import type { DriveSeed } from './drive/DriveSeed';

/**
 * The made-up data with which a company on the mock server starts. Each person has a short key, which rooms and
 * messages use. In message texts, `@key` mentions a person and `#name` a channel.
 */
export interface CompanySeed {
  id: number;
  name: string;
  subdomain: string;
  /** Subdomains from before the company was renamed. They still work. */
  formerSubdomains?: string[];
  industry: string;
  timeZone: string;
  /** Colour tokens of the company's branding. */
  theme: Record<string, string>;
  /**
   * The apps in the client's navigation bar, in the order in which they appear. False means that users can't open the
   * app.
   */
  apps: Record<string, boolean>;
  signOnProviders: SignOnProviderSeed[];
  /**
   * Keyed by the short names that rooms and messages use. The first person is the main user, to whom all unread counts,
   * pinned rooms, mutes and drafts below belong.
   */
  people: Record<string, PersonSeed>;
  /**
   * Groups of people that can be mentioned, for example "Night shift". `hint` describes their members, for example "4
   * people".
   */
  groups?: { id: number; name: string; hint: string }[];
  rooms: RoomSeed[];
  recordings?: RecordingSeed[];
  notes?: NoteSeed[];
  notebooks?: { title: string; members?: Record<string, 'editor' | 'viewer'> }[];
  calendar?: EventSeed[];
  /** Creates the data of the drives. Called only when the drives are first needed, because the data is large. */
  drives?: () => DriveSeed[];
  today?: TodaySeed;
  /** Conversations that the newest sample messages already contain. Simulated colleagues don't repeat them soon. */
  talks?: Talk[];
  /**
   * All message IDs are higher than this number. The number increases with each start of the mock server, because
   * clients would otherwise show old messages that they have stored under the same IDs.
   */
  firstMessageId?: number;
}

export interface SignOnProviderSeed {
  id: number;
  type: string;
  name: string;
  enabled?: boolean;
  /**
   * Also applies to the desktop app, despite the name. False when users can't sign in to the app through this identity
   * provider.
   */
  mobileSupported?: boolean;
  /**
   * False when this identity provider can send users back to the client only with a deep link, and not to a loopback
   * address.
   */
  loopback?: boolean;
}

export interface PersonSeed {
  name: string;
  email: string;
  title: string;
  /** People without a password can't sign in. */
  password?: string;
  refusal?: 'locked' | 'deactivated';
  /** True when this person must also enter a code after signing in with a link. */
  secondStep?: boolean;
  admin?: boolean;
  /** Without a portrait, the client shows the person's initials. */
  portrait?: PortraitSeed;
  presence?: 'online' | 'idle';
  status?: { emoji: string; text: string };
  timeZone?: string;
  /** Set for people who are at work now. */
  shift?: ShiftSeed;
  /** True for people who are in the directory but in no room, not even in rooms for `everybody`. */
  isApart?: boolean;
}

export interface ShiftSeed {
  /**
   * Name of the place where the person works, for example "Hamburg warehouse". Its channel is called
   * "hamburg-warehouse".
   */
  location: string;
  /** The person's job in this shift. Not set for people who have clocked in without a planned shift. */
  role?: string;
}

export interface PortraitSeed {
  background: string;
  skin: string;
  hair: string;
  clothes: string;
  longHair?: boolean;
}

export interface RoomSeed {
  /** A "note" room has one member, who writes notes to themselves. */
  kind: 'direct' | 'group' | 'channel' | 'note';
  name?: string;
  topic?: string;
  look?: { emoji: string; color: string };
  /** Only members can see a private channel. */
  private?: boolean;
  archived?: boolean;
  /** Keys of people. The first one created the room, and is the admin of a group or channel. */
  members: string[] | 'everybody';
  /** Number of messages that the main user has not read yet. */
  unread?: number;
  pinned?: boolean;
  muted?: boolean;
  draft?: string;
  /** Time since the room was deleted for everybody, for example "2d". Not set for other rooms. */
  deleted?: string;
  messages: MessageSeed[];
}

export interface MessageSeed {
  from: string;
  /** Time since the message was sent, for example "3d 2h" or "15m". */
  ago: string;
  text: string;
  ask?: 'important' | 'read_receipt';
  edited?: boolean;
  pinned?: boolean;
  /** True when the main user has saved the message for later. */
  saved?: boolean;
  /** Time until the main user is reminded of this message, for example "2h". */
  remindIn?: string;
  /** Keyed by emoji, with the keys of the people who reacted. */
  reactions?: Record<string, string[]>;
  files?: FileSeed[];
  /** The message text is the question. `votes` has a list of people for each option. */
  poll?: { options: string[]; votes: string[][]; allowMultiple?: boolean };
  card?: CardSeed;
  /** Position of the attached recording in the company's `recordings`, counted from 1. */
  recording?: number;
  /** Title of a task in one of the `notes`. Clients show a card for this task instead of the message's text. */
  task?: string;
  transcript?: string;
  /** Preview of the first link in the text. */
  preview?: { url: string; title: string; description: string; site: string };
  /** An automatic message of the room, such as "Lena joined". */
  system?: { kind: string; params: Record<string, unknown> };
  replies?: MessageSeed[];
}

/**
 * A request or notice from a connected app, which clients show as a card. `row` is sent to clients unchanged, so its
 * fields have the names that clients expect.
 */
export interface CardSeed {
  kind: 'approval' | 'acknowledge' | 'sign' | 'link' | 'notice' | 'open_shift' | 'app_event';
  row: Record<string, unknown>;
  declineNeedsReason?: boolean;
  /** Key of the person who makes the request, if an app sends it for them. */
  askedBy?: string;
}

/**
 * An attached file: an image in three colours from top to bottom, a document with `pages`, a hum that lasts `seconds`,
 * or a text.
 */
export type FileSeed = { name: string } & (
  | { colors: [string, string, string] }
  | { pages: string[] }
  | { seconds: number }
  | { text: string }
);

/** A recording in the company's library. Without `seconds`, it is a screenshot. */
export interface RecordingSeed {
  title: string;
  from: string;
  ago: string;
  seconds?: number;
  /** The screens that the recording shows one after the other, each with its colour. */
  screens: ['table' | 'chart' | 'letter', string][];
  description?: string;
  visibility?: 'private' | 'company' | 'anyone';
  shares?: Record<string, 'viewer' | 'editor'>;
  summary?: string;
  chapters?: { start: number; title: string }[];
  transcript?: { start: number; end: number; text: string }[];
  callToAction?: { label: string; url: string };
  comments?: { from: string; ago: string; text: string; at?: number; replies?: [from: string, text: string][] }[];
  /** Keyed by viewer. 0.5 means that this person has watched half of the recording. */
  watched?: Record<string, number>;
  failure?: string;
  deleted?: string;
}

/** A note in the notepad of `from`, by default the main user. With a `talk`, the note is from a meeting. */
export interface NoteSeed {
  title: string;
  ago: string;
  from?: string;
  html?: string;
  notebook?: string;
  members?: Record<string, 'editor' | 'viewer'>;
  /** The sentences of the meeting in order, each with the key of its speaker. */
  talk?: [from: string, text: string][];
  /** True when there is an audio recording of the meeting. */
  sound?: boolean;
  /** Tasks from the meeting. `dueIn` is in days. */
  tasks?: { title: string; for: string; dueIn?: number }[];
  /** Pages of the document from which the note was created. */
  pages?: string[];
  pinned?: boolean;
  deleted?: string;
  failure?: string;
}

/**
 * An event in the calendar. Days are counted from the start of the mock server, and times are in `zone`, by default the
 * company's time zone.
 */
export interface EventSeed {
  title: string;
  from: string;
  with?: string[];
  /** The event's calendar. By default, this is the company's own. */
  source?: 'private' | 'holidays';
  /**
   * Day of the event, or first day of a series: 1 is tomorrow. By default, an event is today, and a series began half a
   * year ago.
   */
  day?: number;
  /** Month and day of a yearly event, for example "12-25". */
  on?: string;
  /** Start time, for example "09:30". Not set for all-day events. */
  at?: string;
  minutes?: number;
  days?: number;
  zone?: string;
  repeat?: Repeat;
  /** Changes to single days of a series. The key 0 means the next occurrence, 1 the one after it. */
  changes?: Record<number, 'cancelled' | { at?: string; moveDays?: number; title?: string; location?: string }>;
  /** True when the main user has not responded to the invitation yet. */
  isOpen?: boolean;
  online?: boolean;
  location?: string;
  html?: string;
}

/** The main user's Today page, except for calendar, approvals and notes. */
export interface TodaySeed {
  focus: FocusSeed[];
  reviews: { title: string; app: string; folder?: string; dueIn: number; changedAgo: string }[];
  leaveTypes: { name: string; available: number; halfDay?: boolean; documentAfterDays?: number }[];
  leave: { of: string; type: string; day: number; days: number; isPending?: boolean }[];
  recognitions: { from: string; ago: string; text: string }[];
  /** Birthdays, and work anniversaries when `years` is set. */
  celebrations: { of: string; years?: number }[];
  recognize?: { who: string; daysSince: number };
}

/** A task that the Today page suggests doing first. */
export interface FocusSeed {
  title: string;
  summary: string;
  description?: string;
  source: string;
  isUrgent?: boolean;
  deadline?: string;
  waiting?: string;
  factors?: string[];
  plan?: string[];
  evidence?: string[];
  nextStep?: string;
  action?: { label: string; path: string };
}
