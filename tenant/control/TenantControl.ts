import type { CalendarRules } from '../calendar/calendar';
import type { EventContent, Repeat } from '../calendar/events';
import type { TasksConfig } from '../tasks/tasks';

/** A person of the company by name or e-mail address. */
export type PersonName = string;

/** A room by id or name; the name or e-mail address of a person means the direct chat with them. */
export type RoomName = number | string;

/** How the tenant fails: it refuses connections, shows its maintenance page, or answers everything with a status. */
export type OutageKind = 'refused' | 'maintenance' | 502 | 503 | 504;

/** What stands in place of the real answer. Without a status and a body the real answer comes, only later. */
export interface PlannedAnswer {
  status?: number;
  body?: unknown;
  headers?: Record<string, string>;
  delayMs?: number;
  /** The answer comes once `releaseAnswers` is called. */
  isHeld?: boolean;
  /** How many requests get it; 1 unless given. */
  times?: number;
  /** Only requests of this method. */
  method?: string;
  /** The request has its effect all the same: the client hears nothing of it, or something else. */
  isCarriedOut?: boolean;
}

export interface ReceivedRequest {
  method: string;
  /** Without the query text. */
  path: string;
  query: Record<string, string>;
  status: number;
  /** Why it was refused. */
  refusal?: string;
}

export interface SentMessage {
  id: number;
  roomId: number;
}

interface DriveFileFacts {
  id: number;
  driveId: number;
  /** Its folders, as "Plans/2026". */
  path: string;
  size: number;
  sha256: string;
  versions: number;
}

/**
 * What tests, and a person who tries the client, may do to the tenant. Every operation takes one plain record, so that
 * the program offers the same over HTTP: POST `/__control` with {operation, options} and the header `x-control-key`.
 */
export interface TenantControl {
  /** Every access token given out so far is refused from now on; refreshing still works. */
  expireAccessTokens(): void;
  /** Refuses the next refreshes. 400, 401 and 403 end the session, any other status doesn't. */
  refuseRefresh(options?: { status?: number; times?: number }): void;
  /** Plans the answer to the next requests of a path; a `*` in the path stands for any text without a slash. */
  answerNext(options: { path: string } & PlannedAnswer): void;
  /** Lets the held answers go. */
  releaseAnswers(): void;
  /** Drops the planned answers that nobody has asked for. */
  forgetAnswers(): void;
  /** The next messages are accepted and stored only after the delay; without one, never. */
  queueMessages(options?: { times?: number; delayMs?: number }): void;
  /** The rate limiter's own answer. */
  rateLimit(options: { path: string; retryAfterSeconds: number; times?: number }): void;
  /** Lasts until `comeBack`, or as long as `seconds` says. */
  goDown(options: { kind: OutageKind; seconds?: number }): Promise<void>;
  comeBack(): Promise<void>;
  dropPushConnections(): void;
  /** The latest requests, oldest first; with `path` those of that path only. */
  received(options?: { path?: string }): ReceivedRequest[];

  sendMessage(options: {
    from: PersonName;
    to: RoomName;
    text: string;
    /** The message that it answers: in its thread in a channel, quoted elsewhere. */
    replyTo?: number;
    important?: boolean;
  }): SentMessage;
  editMessage(options: { message: number; text: string }): void;
  deleteMessage(options: { message: number }): void;
  react(options: { from: PersonName; message: number; emoji: string }): void;
  /** One typing signal, as a client sends it every three seconds while its person types. */
  type(options: { from: PersonName; in: RoomName }): void;
  /** Reads the room up to its newest message. */
  read(options: { from: PersonName; in: RoomName }): void;
  /** How many messages of the room the person hasn't read, as the server has it. */
  unreadCount(options: { of: PersonName; in: RoomName }): number;
  /** How the next uploads to the recorder fare, once they are complete. */
  planProcessing(options: { delayMs?: number; failure?: string; times?: number }): void;
  /** Somebody plays a recording, by its title. */
  watchRecording(options: { person: PersonName; title: string }): void;
  /** How the calendar is set from now on, and which of its sources fail. */
  setCalendar(options: Partial<CalendarRules>): void;
  /** Somebody plans an event. Its times are local ones; without `zone` the company's. */
  addEvent(options: {
    from: PersonName;
    with?: PersonName[];
    title: string;
    start: string;
    end: string;
    zone?: string;
    repeat?: Repeat;
    joinUrl?: string;
  }): { id: number };
  /** Whoever planned an event changes it, or one day of its series. */
  changeEvent(options: { title: string; day?: string; to: Partial<EventContent> | 'cancelled' }): void;
  /** A request for a person to decide, in their chat with who brings it and on their Today page. */
  askApproval(options: { from: PersonName; of: PersonName; subject: string; needsReason?: boolean }): { card: number };
  decideCard(options: { card: number; by: PersonName; verdict: string }): void;
  /** Makes a task of something that was said, and hands it to a person in a message. */
  sendTask(options: { from: PersonName; to: PersonName; title: string }): { task: number };
  setTasks(options: Partial<TasksConfig>): void;
  /** The tasks that people have made with the client. */
  tasksMade(): { id: number; title: string; owner: string }[];
  setPresence(options: { person: PersonName; state: 'online' | 'idle' | 'offline' }): void;

  /** The drive no longer knows the uploads that are under way. */
  forgetUploadSessions(): Promise<void>;
  /** How the malware scan of the next files ends, and how long it holds them. */
  planScan(options: { delayMs?: number; result?: 'clean' | 'infected'; times?: number }): void;
  /** A colleague gives a file of the drive another text or name, or throws it away. Gives the file's newest version. */
  changeDriveFile(options: { person: PersonName; file: string; text?: string; name?: string; isTrashed?: boolean }): {
    id: number;
    driveId: number;
    versionId: number;
  };
  /** Every file of this name outside the trash. */
  driveFiles(options: { name: string }): Promise<DriveFileFacts[]>;
}
