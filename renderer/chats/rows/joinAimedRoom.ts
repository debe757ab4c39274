import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import type { Chat } from '../../server/chatAdapters/records';

/** By then a pointer on its way to another row is past. */
const REST_MS = 60;
const TIMER = 'aimed room';

export const leaveAimedRoom = (): void => stopSessionTimer(TIMER);

/**
 * Whoever rests on a chat is likely to open it. Its room then tells of its changes by the time its messages are read: those
 * of a room that is joined later have to be read twice.
 */
export function joinAimedRoom({ teamId }: Chat): void {
  // One that was refused is asked for again when it is opened.
  if (teamId && !tarnisPusher.hasAskedForRoom(teamId)) {
    startSessionTimer(TIMER, REST_MS, () => tarnisPusher.subscribeRoom(teamId));
  }
}
