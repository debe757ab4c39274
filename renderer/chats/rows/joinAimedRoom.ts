import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import type { Chat } from '../../server/chatAdapters/records';

/** Milliseconds. A pointer that only crosses the row has left it by then. */
const REST_MS = 60;
const TIMER = 'aimed room';

export const leaveAimedRoom = (): void => stopSessionTimer(TIMER);

/**
 * Joins the room of a chat on which the pointer rests, because the user will probably open it. If a room is joined
 * after its messages were loaded, they must be loaded again to include all changes.
 */
export function joinAimedRoom({ teamId }: Chat): void {
  // After a refusal, the room is requested again only when the chat is opened.
  if (teamId && !tarnisPusher.hasAskedForRoom(teamId)) {
    startSessionTimer(TIMER, REST_MS, () => tarnisPusher.subscribeRoom(teamId));
  }
}
