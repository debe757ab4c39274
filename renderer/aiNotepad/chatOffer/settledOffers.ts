import { isRecord } from '../../../common/isRecord';

const KEY = 'aiNotepad.chatOfferSettled';
const MOST_KEPT = 300;

function readSettled(userId: string): string[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(KEY) ?? '');
    const isOwn = isRecord(kept) && kept.v === 1 && String(kept.userId) === userId && Array.isArray(kept.notes);
    return isOwn ? (kept.notes as unknown[]).map(String) : [];
  } catch {
    return [];
  }
}

type UserId = string | number | null | undefined;

/** True when the user has posted the note to its chat, or has dismissed the offer to do so. */
export const isChatOfferSettled = (userId: UserId, noteId: string | number): boolean =>
  Boolean(userId) && readSettled(String(userId)).includes(String(noteId));

/**
 * Remembers that the user has posted the note to its chat, or has dismissed the offer to do so. Only the last 300 notes
 * are remembered.
 */
export function settleChatOffer(userId: UserId, noteId: string | number): void {
  if (!userId) return;
  const id = String(noteId);
  const others = readSettled(String(userId)).filter((known) => known !== id);
  try {
    localStorage.setItem(KEY, JSON.stringify({ v: 1, userId, notes: [...others, id].slice(-MOST_KEPT) }));
  } catch {
    // If local storage is full or blocked, the offer to post the note appears again.
  }
}
