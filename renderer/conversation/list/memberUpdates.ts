import type { Message } from '../../server/chatAdapters/records';
import { isVisibleMessage } from './isVisibleMessage';

/** Consecutive notices about members who joined or left. They are shown as one line. */
export interface MemberUpdateFold {
  key: string;
  /** Keys of all messages from the first notice to the last, including hidden ones between them. */
  ids: readonly string[];
  count: number;
  from: number | null;
  to: number | null;
}

export interface MessageKeys {
  keys: readonly string[];
  messageOf: (key: string | undefined) => Message | undefined;
  /** Key of the first new message. Notices above the "new messages" line are not combined with those below it. */
  newMessagesLineId?: string | null;
}

export const foldKeyOf = (firstMessageId: string): string => `fold:${firstMessageId}`;

export const isMemberUpdate = (message: Message | undefined): boolean =>
  message?.systemKind === 'org_synced' && message.isSystemMsg && isVisibleMessage(message);

/** True when notices about members can be combined across this message: it is another such notice, or it is hidden. */
export function canCombineAcross({ keys, messageOf, newMessagesLineId }: MessageKeys, index: number): boolean {
  const key = keys[index];
  if (index <= 0 || key === undefined || key === newMessagesLineId) return false;
  const message = messageOf(key);
  return isMemberUpdate(message) || !isVisibleMessage(message);
}

/**
 * Returns the consecutive notices about members that begin at the index, to show them as one line. Null when there are
 * fewer than two.
 */
export function memberUpdateFoldAt(list: MessageKeys, start: number): MemberUpdateFold | null {
  const { keys, messageOf } = list;
  if (!isMemberUpdate(messageOf(keys[start]))) return null;
  let count = 1;
  let last = start;
  for (let index = start + 1; canCombineAcross(list, index); index += 1) {
    if (!isMemberUpdate(messageOf(keys[index]))) continue;
    count += 1;
    last = index;
  }
  if (count === 1) return null;
  const ids = keys.slice(start, last + 1);
  const timeOf = (key?: string) => messageOf(key)?.createdAt ?? null;
  return { key: foldKeyOf(ids[0] as string), ids, count, from: timeOf(ids[0]), to: timeOf(ids.at(-1)) };
}
