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

/** Each person's own, since it outlasts a sign-out. */
const pinnedOrderKey = (userId: string | number | null) => `pinnedOrder:${userId}`;

/** The order in which the person has put their pinned chats. The server knows none. */
export const readPinnedOrder = (userId: string | number | null): string[] =>
  uniqueList(readStored(pinnedOrderKey(userId)));
export const savePinnedOrder = (userId: string | number | null, ids: readonly string[]): void =>
  store(pinnedOrderKey(userId), ids);

/** The chats in that order, and behind them those that have none in it. */
export function inPinnedOrder(ids: readonly string[], order: readonly string[]): string[] {
  const known = new Set(ids);
  return uniqueList([...order.filter((id) => known.has(id)), ...ids]);
}

export const readStoredOpenChats = (): string[] => uniqueList(unsaved ?? readStored(OPEN_CHATS));

function saveNow(): void {
  if (unsaved) store(OPEN_CHATS, unsaved);
  unsaved = null;
}

/** Nearly every message moves a chat to the top: writing thousands of ids each time would hold up a burst of them. */
export function saveOpenChats(ids: readonly string[]): void {
  if (!unsaved) {
    setTimeout(saveNow, SAVE_DELAY_MS);
    addEventListener('pagehide', saveNow, { once: true });
  }
  unsaved = ids;
}

/** For who takes the list out of local storage: it must not come back. */
export function forgetUnsavedOpenChats(): void {
  unsaved = null;
}
