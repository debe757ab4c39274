import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { ScrollPosition } from './scrollPositions';

const KEPT = 200;

/**
 * The last scroll position in each chat, keyed by chat ID. It refers to a row and not to a number of pixels, because
 * the rows above may change their height.
 */
const places = new Map<string, ScrollPosition>();
atSessionEnd(() => places.clear());

export function saveScrollPosition(chatId: string, place: ScrollPosition | null): void {
  places.delete(chatId);
  if (place) places.set(chatId, place);
  const [oldest] = places.keys();
  if (places.size > KEPT && oldest !== undefined) places.delete(oldest);
}

export const savedScrollPosition = (chatId: string): ScrollPosition | null => places.get(chatId) ?? null;

/** True when the chat opens at its end. False when the user was reading older messages. */
export const opensAtEnd = (chatId: string): boolean => (places.get(chatId) ?? 'end') === 'end';
