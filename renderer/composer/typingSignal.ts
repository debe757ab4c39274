import { isWithin } from '../../common/isWithin';
import { log } from '../foundation/log/log';
import { throttle } from '../foundation/utils/timing';
import { tarnisPusher } from '../realtime/pusher/tarnisPusher';

const SIGNAL_EVERY_MS = 3000;
const LOG_EVERY_MS = 8000;

let told: { roomId: string | number; at: number } | null = null;

/** Tells the others in a room that the user is typing, at most once per `SIGNAL_EVERY_MS`. */
export function triggerTarnisTyping(roomId: string | number | null | undefined, name: string): void {
  if (!roomId || (told?.roomId === roomId && isWithin(SIGNAL_EVERY_MS, told.at))) return;
  told = { roomId, at: Date.now() };
  tarnisPusher.triggerTyping(roomId, name);
}

export const logTyping = throttle(() => log.info('User is typing a message...'), LOG_EVERY_MS);
