import type { CalendarRules } from '../calendar/calendar';
import type { EventContent, Repeat } from '../calendar/events';
import type { TasksConfig } from '../tasks/tasks';

/** Name or e-mail address. */
export type PersonName = string;

/** Id or name of a room. A person's name or e-mail address means the direct chat with them. */
export type RoomName = number | string;

/**
 * "refused": the port is closed. "maintenance": every request returns the maintenance page. A number: every request
 * returns this status.
 */
export type OutageKind = 'refused' | 'maintenance' | 502 | 503 | 504;

/** A response that replaces the real one. Without `status` and `body`, the real response is only delayed. */
export interface PlannedResponse {
  status?: number;
  body?: unknown;
  headers?: Record<string, string>;
  delayMs?: number;
  /** Delays the response until `releaseAnswers` is called. */
  isHeld?: boolean;
  /** Number of requests that get this response. 1 by default. */
  times?: number;
  /** Only requests with this HTTP method get the response. By default, all do. */
  method?: string;
  /**
   * True when the server also carries out the request before it sends this response. This simulates that the real
   * response was lost.
   */
  isCarriedOut?: boolean;
}

export interface ReceivedRequest {
  method: string;
  /** Path of the URL, without the query. */
  path: string;
  query: Record<string, string>;
  status: number;
  /** Error message, if the request was rejected. */
  refusal?: string;
}

export interface SentMessage {
  id: number;
  roomId: number;
}

interface DriveFileFacts {
  id: number;
  driveId: number;
  /** Folder path, for example "Plans/2026". */
  path: string;
  size: number;
  sha256: string;
  versions: number;
}

/**
 * Operations with which tests and developers control the mock server. Each one takes a single object, so that it also
 * works over HTTP: POST `/__control` with {operation, options} and the header `x-control-key`.
 */
export interface TenantControl {
  /** Invalidates all access tokens. Refresh tokens still work. */
  expireAccessTokens(): void;
  /** Makes the next token refreshes fail. The statuses 400, 401 and 403 sign the user out, other statuses don't. */
  refuseRefresh(options?: { status?: number; times?: number }): void;
  /** Sets the response to the next requests with this path. `*` stands for one segment of the path. */
  answerNext(options: { path: string } & PlannedResponse): void;
  /** Sends all responses that were delayed with `isHeld`. */
  releaseAnswers(): void;
  /** Cancels the responses that were set with `answerNext` but not used yet. */
  forgetAnswers(): void;
  /**
   * Delays the next messages: they are accepted, but stored after `delayMs`. Without `delayMs`, they are never stored.
   */
  queueMessages(options?: { times?: number; delayMs?: number }): void;
  /** Makes the next requests of a path fail with 429, as if the client had sent too many. */
  rateLimit(options: { path: string; retryAfterSeconds: number; times?: number }): void;
  /** Starts an outage. It ends after `seconds`, or when `comeBack` is called. */
  goDown(options: { kind: OutageKind; seconds?: number }): Promise<void>;
  comeBack(): Promise<void>;
  dropPushConnections(): void;
  /** Returns the latest requests to the server, in the order in which they arrived. */
  received(options?: { path?: string }): ReceivedRequest[];

  sendMessage(options: {
    from: PersonName;
    to: RoomName;
    text: string;
    /**
     * Id of the message to reply to. In a channel, the reply goes to the thread of this message. In other rooms, it
     * quotes the message.
     */
    replyTo?: number;
    important?: boolean;
  }): SentMessage;
  editMessage(options: { message: number; text: string }): void;
  deleteMessage(options: { message: number }): void;
  react(options: { from: PersonName; message: number; emoji: string }): void;
  /** Sends one typing event. A real client repeats it every three seconds. */
  type(options: { from: PersonName; in: RoomName }): void;
  /** Marks all messages of the room as read by the person `from`. */
  read(options: { from: PersonName; in: RoomName }): void;
  unreadCount(options: { of: PersonName; in: RoomName }): number;
  /** Sets how long the processing of the next recordings takes, and whether it fails. */
  planProcessing(options: { delayMs?: number; failure?: string; times?: number }): void;
  /** Simulates that a person watches the recording with this title. */
  watchRecording(options: { person: PersonName; title: string }): void;
  /** Changes settings of the calendar, for example which calendars can't be read. */
  setCalendar(options: Partial<CalendarRules>): void;
  /** Creates an event. Times are local to `zone`, or else to the company's time zone. */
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
  /** Changes an event as its organizer. With `day`, only that day of its series changes. */
  changeEvent(options: { title: string; day?: string; to: Partial<EventContent> | 'cancelled' }): void;
  /**
   * Asks the person `of` to approve something. The request appears on their Today page, and in their direct chat with
   * the person `from`.
   */
  askApproval(options: { from: PersonName; of: PersonName; subject: string; needsReason?: boolean }): { card: number };
  decideCard(options: { card: number; by: PersonName; verdict: string }): void;
  /** Assigns a new task to the person `to`, and sends them a message about it. */
  sendTask(options: { from: PersonName; to: PersonName; title: string }): { task: number };
  setTasks(options: Partial<TasksConfig>): void;
  /** Returns the tasks that users have created with the client, except tasks from notes. */
  tasksMade(): { id: number; title: string; owner: string }[];
  setPresence(options: { person: PersonName; state: 'online' | 'idle' | 'offline' }): void;

  /**
   * Deletes the upload sessions of the drive, except those whose file is just being saved. Clients then have to start
   * unfinished uploads again.
   */
  forgetUploadSessions(): Promise<void>;
  /** Sets the result and the duration of the malware scan for the next files. */
  planScan(options: { delayMs?: number; result?: 'clean' | 'infected'; times?: number }): void;
  /** Changes, renames or deletes a file as another person. Returns the ids of the file and its newest version. */
  changeDriveFile(options: { person: PersonName; file: string; text?: string; name?: string; isTrashed?: boolean }): {
    id: number;
    driveId: number;
    versionId: number;
  };
  /** Returns all files with this name, except deleted ones. */
  driveFiles(options: { name: string }): Promise<DriveFileFacts[]>;
}
