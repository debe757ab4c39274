import type { Repeat } from './calendar/events';
import type { DriveSeed } from './drive/DriveSeed';
import type { Talk } from './livedIn/talks';

/**
 * What the seed may say. People stand under a short key, by which rooms and messages name them; in message texts `@key`
 * mentions the person and `#name` the channel.
 */
export interface CompanySeed {
  id: number;
  name: string;
  subdomain: string;
  /** Addresses from before a change of name; they lead to the present one. */
  formerSubdomains?: string[];
  industry: string;
  timeZone: string;
  /** Tokens of the branding theme. */
  theme: Record<string, string>;
  /** The apps of the rail, in order, and whether people may open them. */
  apps: Record<string, boolean>;
  signOnProviders: SignOnProviderSeed[];
  /** The first one is the person that the unread counts, pins and mutes below are told for. */
  people: Record<string, PersonSeed>;
  /** Teams that can be mentioned as one; `hint` says who is in them. */
  groups?: { id: number; name: string; hint: string }[];
  rooms: RoomSeed[];
  recordings?: RecordingSeed[];
  notes?: NoteSeed[];
  notebooks?: { title: string; members?: Record<string, 'editor' | 'viewer'> }[];
  calendar?: EventSeed[];
  /** Told when somebody first opens the drive: it is long. */
  drives?: () => DriveSeed[];
  today?: TodaySeed;
  /** What the latest messages are about: colleagues don't begin with it again. */
  talks?: Talk[];
  /** Apart for each start of a company that clients come back to: they keep the messages of the last one. */
  firstMessageId?: number;
}

export interface SignOnProviderSeed {
  id: number;
  type: string;
  name: string;
  enabled?: boolean;
  /** False: this provider can't be started from a desktop application. */
  mobileSupported?: boolean;
  /** False: it only ever sends people back through the deep link, never to the loopback address. */
  loopback?: boolean;
}

export interface PersonSeed {
  name: string;
  email: string;
  title: string;
  /** Those without one never sign in. */
  password?: string;
  refusal?: 'locked' | 'deactivated';
  /** A link of the company's site signs them in only with a code. */
  secondStep?: boolean;
  admin?: boolean;
  /** Without one the client draws initials. */
  portrait?: PortraitSeed;
  presence?: 'online' | 'idle';
  status?: { emoji: string; text: string };
  timeZone?: string;
  /** They are at work now. */
  shift?: ShiftSeed;
  /** In the directory, but in no room: not even in those of everybody. */
  isApart?: boolean;
}

export interface ShiftSeed {
  /** A channel of this name, as "denver-store", belongs to the location. */
  location: string;
  /** Without one they have only clocked in. */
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
  /** A note room holds its one person's notes to themselves. */
  kind: 'direct' | 'group' | 'channel' | 'note';
  name?: string;
  topic?: string;
  look?: { emoji: string; color: string };
  /** A channel that only its members see. */
  private?: boolean;
  archived?: boolean;
  /** Keys of people; the first one made the room and administers it. `everybody` stands for all. */
  members: string[] | 'everybody';
  /** How many of the newest messages the first person of the company has not read. */
  unread?: number;
  pinned?: boolean;
  muted?: boolean;
  /** What the first person of the company has begun to write here. */
  draft?: string;
  /** How long ago the room was deleted for everybody, by the one who made it. */
  deleted?: string;
  messages: MessageSeed[];
}

export interface MessageSeed {
  from: string;
  /** Time before the start: "3d 2h", "15m". */
  ago: string;
  text: string;
  ask?: 'important' | 'read_receipt';
  edited?: boolean;
  pinned?: boolean;
  /** The first person of the company keeps it for later. */
  saved?: boolean;
  /** When they want to be reminded of it: "2h" after the start. */
  remindIn?: string;
  /** Emoji and who gave it. */
  reactions?: Record<string, string[]>;
  files?: FileSeed[];
  /** The text is the question. Votes name the people for each option. */
  poll?: { options: string[]; votes: string[][]; allowMultiple?: boolean };
  card?: CardSeed;
  /** The place of a recording in the company's list, from 1 on. */
  recording?: number;
  /** The title of an action item in somebody's notes: the message hands its reader the task made of it. */
  task?: string;
  /** What a listener has written down of the sound that is the message's file. */
  transcript?: string;
  /** What the first link in the text leads to. */
  preview?: { url: string; title: string; description: string; site: string };
  /** A line of the room itself, as when somebody joins. */
  system?: { kind: string; params: Record<string, unknown> };
  /** The thread below the message. */
  replies?: MessageSeed[];
}

/** What a connected application asks of the reader; the row is as the server sends it. */
export interface CardSeed {
  kind: 'approval' | 'acknowledge' | 'sign' | 'link' | 'notice' | 'open_shift' | 'app_event';
  row: Record<string, unknown>;
  declineNeedsReason?: boolean;
  /** Who asks, when it isn't who posted it. */
  askedBy?: string;
}

/** A picture is drawn in the given colours, sky to ground; a document has a page for each text; a sound hums. */
export type FileSeed = { name: string } & (
  | { picture: [string, string, string] }
  | { pages: string[] }
  | { seconds: number }
  | { text: string }
);

/** A recording of the company's library; without a length it is a screenshot. */
export interface RecordingSeed {
  title: string;
  from: string;
  ago: string;
  seconds?: number;
  /** What it shows one after the other, each in a colour. */
  screens: ['table' | 'chart' | 'letter', string][];
  description?: string;
  visibility?: 'private' | 'company' | 'anyone';
  shares?: Record<string, 'viewer' | 'editor'>;
  summary?: string;
  chapters?: { start: number; title: string }[];
  transcript?: { start: number; end: number; text: string }[];
  callToAction?: { label: string; url: string };
  comments?: { from: string; ago: string; text: string; at?: number; replies?: [from: string, text: string][] }[];
  /** Who has watched it, and how much of it. */
  watched?: Record<string, number>;
  failure?: string;
  deleted?: string;
}

/** A note of the first person, unless `from` says otherwise. With a talk it is a meeting that was written up. */
export interface NoteSeed {
  title: string;
  ago: string;
  from?: string;
  html?: string;
  notebook?: string;
  members?: Record<string, 'editor' | 'viewer'>;
  /** What people said in turn, by their keys. */
  talk?: [from: string, text: string][];
  /** The talk can be heard. */
  sound?: boolean;
  /** Tasks made of it, and in how many days they are due. */
  tasks?: { title: string; for: string; dueIn?: number }[];
  /** It was made from a document with these pages. */
  pages?: string[];
  pinned?: boolean;
  deleted?: string;
  failure?: string;
}

/** An event of the calendar. Days are counted from the start of the company, times are the company's. */
export interface EventSeed {
  title: string;
  from: string;
  with?: string[];
  /** In place of the company's own calendar. */
  source?: 'private' | 'holidays';
  /** Its day, or that from which a series may begin: half a year ago unless given. */
  day?: number;
  /** Its month and day, as "12-25". */
  on?: string;
  /** Whole days when it has no time. */
  at?: string;
  minutes?: number;
  days?: number;
  zone?: string;
  repeat?: Repeat;
  /** What is different about the days to come of a series; 0 is the next one. */
  changes?: Record<number, 'cancelled' | { at?: string; moveDays?: number; title?: string; location?: string }>;
  /** The first person hasn't answered yet. */
  isOpen?: boolean;
  online?: boolean;
  location?: string;
  html?: string;
}

/** What the Today page tells the first person, beside their calendar, approvals and notes. */
export interface TodaySeed {
  focus: FocusSeed[];
  reviews: { title: string; app: string; folder?: string; dueIn: number; changedAgo: string }[];
  leaveTypes: { name: string; available: number; halfDay?: boolean; documentAfterDays?: number }[];
  leave: { of: string; type: string; day: number; days: number; isPending?: boolean }[];
  recognitions: { from: string; ago: string; text: string }[];
  /** Without years it is a birthday. */
  celebrations: { of: string; years?: number }[];
  recognize?: { who: string; daysSince: number };
}

/** Something that the company's assistant thinks should come first. */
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
