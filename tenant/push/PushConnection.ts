/** Who somebody is in a presence channel. */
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

/** One end of the push service: a client's socket, or a colleague who is only acted. */
export interface PushConnection {
  socketId: string;
  /** Channel name to the member that stands for this connection, null outside presence channels. */
  channels: Map<string, PushMember | null>;
  send(message: PushMessage): void;
  isActed: boolean;
}

let lastSocket = 0;

export function makeConnection(send: PushConnection['send'], isActed = false): PushConnection {
  lastSocket += 1;
  return { socketId: `${Math.floor(Math.random() * 1e9)}.${lastSocket}`, channels: new Map(), send, isActed };
}
