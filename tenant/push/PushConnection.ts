/** A member of a presence channel. Such a channel tells its members who else is connected. */
export interface PushMember {
  user_id: string;
  user_info: Record<string, unknown>;
}

export interface PushMessage {
  event: string;
  channel?: string;
  data?: unknown;
  user_id?: string;
}

/** A connection to the push service, of a real client or a simulated colleague. */
export interface PushConnection {
  socketId: string;
  /**
   * The channels that this connection has joined, keyed by name. For presence channels, the value describes the
   * connected user. For all other channels, it is null.
   */
  channels: Map<string, PushMember | null>;
  send(message: PushMessage): void;
  isActed: boolean;
}

let lastSocket = 0;

export function makeConnection(send: PushConnection['send'], isActed = false): PushConnection {
  lastSocket += 1;
  return { socketId: `${Math.floor(Math.random() * 1e9)}.${lastSocket}`, channels: new Map(), send, isActed };
}
