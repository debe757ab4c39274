import type { Chat } from '../../server/chatAdapters/records';

const OVERLAY_LIFE_MS = 60_000;

interface Written {
  at: number;
  value: unknown;
}

/** The fields of each chat that were changed here. Each has its own time: an answer may know of one and not of another. */
const overlays = new Map<string, Record<string, Written>>();

/** Remembers a change made here, which an answer of the server that is already under way may not know yet. */
export function setChatOverlay(chatId: string, fields: Partial<Chat>, now = Date.now()): void {
  const written = Object.entries(fields).map(([name, value]) => [name, { at: now, value }]);
  overlays.set(chatId, { ...overlays.get(chatId), ...Object.fromEntries(written) });
}

/** What to lay over a chat that the server told of, when it was asked at `readStart`. */
export function readChatOverlay(chatId: string, readStart: number, now = Date.now()): Partial<Chat> | null {
  const written = Object.entries(overlays.get(chatId) ?? {});
  const newer = written.filter(([, { at }]) => at >= readStart && now - at < OVERLAY_LIFE_MS);
  return newer.length > 0 ? Object.fromEntries(newer.map(([name, { value }]) => [name, value])) : null;
}

/** For a sign-out: the next person's chats may have the same ids. */
export const forgetChatOverlays = (): void => overlays.clear();
