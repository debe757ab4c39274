import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import type { Chat } from '../../server/chatAdapters/records';

/** Milliseconds that the pointer must rest on a row. If it only crosses the row, it has left the row by then. */
const REST_MS = 60;
const TIMER = 'aimed room';

export const leaveAimedRoom = (): void => stopSessionTimer(TIMER);

/**
 * Subscribes to the events of a room when the pointer rests on its row, because the user will probably open it.
 * Messages that were loaded before the subscription may be outdated and must be loaded again, so subscribing early
 * saves a request.
 */
export function joinAimedRoom({ teamId }: Chat): void {
  // If the server has refused the room, it is requested again only when the user opens the chat.
  if (teamId && !tarnisPusher.hasAskedForRoom(teamId)) {
    startSessionTimer(TIMER, REST_MS, () => tarnisPusher.subscribeRoom(teamId));
  }
}
