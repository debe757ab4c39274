import type { Chat } from '../../server/chatAdapters/records';

const OVERLAY_LIFE_MS = 60_000;

interface Overlay {
  at: number;
  fields: Partial<Chat>;
}

const overlays = new Map<string, Overlay>();

/** Remembers a change made here, which an answer of the server that is already under way may not know yet. */
export function setChatOverlay(chatId: string, fields: Partial<Chat>, now = Date.now()): void {
  const known = overlays.get(chatId);
  const isAlive = known && now - known.at < OVERLAY_LIFE_MS;
  overlays.set(chatId, { at: now, fields: isAlive ? { ...known.fields, ...fields } : fields });
}

/** What to lay over a chat that the server told of, when it was asked at `readStart`. */
export function readChatOverlay(chatId: string, readStart: number, now = Date.now()): Partial<Chat> | null {
  const overlay = overlays.get(chatId);
  if (!overlay) return null;
  if (now - overlay.at >= OVERLAY_LIFE_MS) {
    overlays.delete(chatId);
    return null;
  }
  return overlay.at >= readStart ? overlay.fields : null;
}

/** For a sign-out: the next person's chats may have the same ids. */
export const forgetChatOverlays = (): void => overlays.clear();
