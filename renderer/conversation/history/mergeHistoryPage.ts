import type { Table } from '../../foundation/store/Table';
import type { Message } from '../../server/chatAdapters/records';

type Keys = readonly string[];
type Lookup = (key: string) => Message | undefined;

const isFailed = ({ serverId, isSendFailed, messageStatus }: Message) =>
  !serverId && (isSendFailed || messageStatus === 'failed');

/** Sorts failed messages into the list by time, because they have no server ID. */
function mergeFailedIntoOrder(keys: Keys, messageOf: Lookup): string[] {
  const timeOfFailed = (key: string) => {
    const message = messageOf(key);
    return message && isFailed(message) ? (message.createdAt ?? 0) : 0;
  };
  const order = keys.filter((key) => !timeOfFailed(key));
  for (const key of keys) {
    const time = timeOfFailed(key);
    if (!time) continue;
    const next = order.findIndex((other) => (messageOf(other)?.createdAt ?? 0) > time);
    order.splice(next < 0 ? order.length : next, 0, key);
  }
  return order;
}

/** `highest` is 0 when no message has a server ID. */
export function serverIdRange(messages: Iterable<Message | undefined>): { lowest: number; highest: number } {
  const range = { lowest: Number.POSITIVE_INFINITY, highest: 0 };
  for (const message of messages) {
    const id = message?.serverId ?? 0;
    if (id <= 0) continue;
    range.lowest = Math.min(range.lowest, id);
    range.highest = Math.max(range.highest, id);
  }
  return range;
}

/** Consecutive messages: the server has no other messages with an ID between `from` and `to`. */
export interface Stretch {
  messages: readonly Message[];
  from: number;
  to: number;
}

interface KeepOptions {
  /** True to keep loaded messages that are older than the page. */
  older: boolean;
  /** True to keep loaded messages that are newer than the page. */
  newer: boolean;
}

/**
 * Adds a newly loaded page to the messages of a chat, and returns all keys in their new order. Messages that are still
 * being sent stay at the end.
 */
export function mergeHistoryPage(shown: Keys, page: Stretch, stored: Table<Message>, kept: KeepOptions): string[] {
  const { messages, from, to } = page;
  const known = new Set(messages.flatMap(({ id, clientUuid, serverId }) => [id, clientUuid, serverId]));
  const older: string[] = [];
  const newer: string[] = [];
  const unsent: string[] = [];
  for (const key of shown) {
    const message = stored.get(key);
    if (!message || known.has(key) || (message.clientUuid && known.has(message.clientUuid))) continue;
    const { serverId } = message;
    if (!serverId) unsent.push(key);
    else if (known.has(serverId)) continue;
    else if (serverId < from && kept.older) older.push(key);
    else if (serverId > to && kept.newer) newer.push(key);
  }
  const records = new Map(messages.map((message) => [message.id, message]));
  const order = [...new Set([...older, ...records.keys(), ...newer, ...unsent])];
  return mergeFailedIntoOrder(order, (key) => records.get(key) ?? stored.get(key));
}
