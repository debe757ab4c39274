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
  /** It comes once `releaseAnswers` is called. */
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
  /** How the next uploads to the recorder fare, once they are complete. */
  planProcessing(options: { delayMs?: number; failure?: string; times?: number }): void;
  /** Somebody plays a recording, by its title. */
  watchRecording(options: { person: PersonName; title: string }): void;
  setPresence(options: { person: PersonName; state: 'online' | 'idle' | 'offline' }): void;
}
