import { log } from '../../foundation/log/log';
import { uniqueList } from './chatIdLists';

const OPEN_CHATS = 'openChatIds';
const SAVE_DELAY_MS = 300;

let unsaved: readonly string[] | null = null;

function readStored(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

function store(key: string, value: unknown): void {
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch (failure) {
    log.error(`[ChatPanel/storage] ${key}`, failure);
  }
}

type Flag = 'isLockPinnedChats' | 'isShowOnlyUnreadChats';

export const readStoredFlag = (flag: Flag): boolean => readStored(flag) === true;
export const saveFlag = (flag: Flag, value: boolean): void => store(flag, value);

/** Local storage key of a user's pinned order. It contains the user ID, because the order is kept after a sign-out. */
const pinnedOrderKey = (userId: string | number | null) => `pinnedOrder:${userId}`;

/** Returns the order in which the user has sorted their pinned chats. The server doesn't store it. */
export const readPinnedOrder = (userId: string | number | null): string[] =>
  uniqueList(readStored(pinnedOrderKey(userId)));
export const savePinnedOrder = (userId: string | number | null, ids: readonly string[]): void =>
  store(pinnedOrderKey(userId), ids);

/** Sorts the chats by `order`. Chats that `order` doesn't contain come last. */
export function inPinnedOrder(ids: readonly string[], order: readonly string[]): string[] {
  const known = new Set(ids);
  return uniqueList([...order.filter((id) => known.has(id)), ...ids]);
}

export const readStoredOpenChats = (): string[] => uniqueList(unsaved ?? readStored(OPEN_CHATS));

function saveNow(): void {
  if (unsaved) store(OPEN_CHATS, unsaved);
  unsaved = null;
}

/**
 * Saves the open chats with a delay, because nearly every message changes the list. Writing thousands of IDs each time
 * would be slow.
 */
export function saveOpenChats(ids: readonly string[]): void {
  if (!unsaved) {
    setTimeout(saveNow, SAVE_DELAY_MS);
    addEventListener('pagehide', saveNow, { once: true });
  }
  unsaved = ids;
}

/** Cancels a delayed save. Otherwise, it would write the open chats to local storage again after they were removed. */
export function forgetUnsavedOpenChats(): void {
  unsaved = null;
}
