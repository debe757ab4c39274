import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import type { Chat } from '../../server/chatAdapters/records';

/** Milliseconds that the pointer must stay on a row. When it only crosses the list, it leaves each row earlier. */
const REST_MS = 60;
const TIMER = 'hovered room';

export const cancelHoveredRoom = (): void => stopSessionTimer(TIMER);

/**
 * Subscribes to a room's events when the pointer or the keyboard focus stays on its row, because the user will probably
 * open the chat. A later subscription would load the messages a second time, in case an event was missed.
 */
export function subscribeHoveredRoom({ teamId }: Chat): void {
  // If the server has refused the subscription, this function doesn't try again. Opening the chat does.
  if (teamId && !tarnisPusher.hasAskedForRoom(teamId)) {
    startSessionTimer(TIMER, REST_MS, () => tarnisPusher.subscribeRoom(teamId));
  }
}
