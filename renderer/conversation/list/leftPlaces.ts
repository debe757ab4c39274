import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { Place } from './scrollPlaces';

const KEPT = 200;

/**
 * The last scroll position in each chat, keyed by chat ID. It refers to a row and not to a number of pixels, because
 * the rows above may change their height.
 */
const places = new Map<string, Place>();
atSessionEnd(() => places.clear());

export function rememberPlace(chatId: string, place: Place | null): void {
  places.delete(chatId);
  if (place) places.set(chatId, place);
  const [oldest] = places.keys();
  if (places.size > KEPT && oldest !== undefined) places.delete(oldest);
}

export const leftPlaceOf = (chatId: string): Place | null => places.get(chatId) ?? null;
