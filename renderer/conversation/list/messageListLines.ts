import { DAY_MS, MINUTE_MS } from '../../../common/durations';
import { zonedClock } from '../../foundation/dates/zonedClock';
import type { Message } from '../../server/chatAdapters/records';
import { isVisibleMessage } from './isVisibleMessage';
import {
  canCombineAcross,
  isMemberUpdate,
  type MemberUpdateFold,
  type MessageKeys,
  memberUpdateFoldAt,
} from './memberUpdates';

/** Time between two messages of the same author after which the time is shown again. */
const PAUSE_MS = 5 * MINUTE_MS;

interface ListedMessages extends MessageKeys {
  timeZone: string;
  /** Keys of the combined lines that the user has expanded to see each notice. */
  openFolds: ReadonlySet<string>;
}

export type ListLine =
  | { kind: 'date'; key: string; at: number }
  | { kind: 'new'; key: string }
  | { kind: 'fold'; key: string; fold: MemberUpdateFold; isOpen: boolean }
  | { kind: 'notice'; key: string; message: Message }
  | { kind: 'message'; key: string; message: Message; startsRun: boolean; endsRun: boolean; showsTime: boolean };

/** The day of each message. It is cached, because each rendering needs the days of all visible messages. */
let days = new WeakMap<Message, number>();
let daysZone = '';

function dayOf(message: Message, timeZone: string): number {
  if (timeZone !== daysZone) days = new WeakMap();
  daysZone = timeZone;
  const known = days.get(message);
  if (known !== undefined) return known;
  const day = Math.floor(zonedClock(message.createdAt ?? 0, timeZone) / DAY_MS);
  days.set(message, day);
  return day;
}

/** Indexes of rows. `end` is the index after the last row. */
export interface Range {
  first: number;
  end: number;
}

/** Extends a range so that it doesn't split notices that are combined into one line. */
export function withWholeRuns(list: MessageKeys, { first, end }: Range): Range {
  let start = first;
  while (canCombineAcross(list, start)) start -= 1;
  let stop = end;
  while (stop < list.keys.length && canCombineAcross(list, stop)) stop += 1;
  return { first: start, end: stop };
}

function visibleFrom({ keys, messageOf }: MessageKeys, index: number, step: 1 | -1): Message | undefined {
  for (let at = index; at >= 0 && at < keys.length; at += step) {
    const message = messageOf(keys[at]);
    if (isVisibleMessage(message)) return message;
  }
  return undefined;
}

const isFolded = (list: ListedMessages, fold: MemberUpdateFold | null): fold is MemberUpdateFold =>
  fold !== null && !list.openFolds.has(fold.key);

/** Returns the nearest visible message above the index. Skips notices that are combined into one line. */
function drawnAbove(list: ListedMessages, index: number): Message | undefined {
  for (let at = index - 1; at >= 0; at -= 1) {
    const message = list.messageOf(list.keys[at]);
    if (!isVisibleMessage(message)) continue;
    if (!isMemberUpdate(message)) return message;
    let start = at;
    while (canCombineAcross(list, start)) start -= 1;
    while (!isMemberUpdate(list.messageOf(list.keys[start]))) start += 1;
    if (!isFolded(list, memberUpdateFoldAt(list, start))) return message;
    at = start;
  }
  return undefined;
}

/**
 * Returns the lines for a range of messages. Get the range from `withWholeRuns`, so that it doesn't split a combined
 * line.
 */
export function messageListLines(list: ListedMessages, { first, end }: Range): ListLine[] {
  const { keys, messageOf, newMessagesLineId, timeZone, openFolds } = list;
  const isSameDay = (one: Message, other: Message) => dayOf(one, timeZone) === dayOf(other, timeZone);
  const lines: ListLine[] = [];
  let drawn = drawnAbove(list, first);
  let above = visibleFrom(list, first - 1, -1);
  let runEnd = first;

  for (let index = first; index < end; index += 1) {
    const key = keys[index] as string;
    const fold = index >= runEnd ? memberUpdateFoldAt(list, index) : null;
    if (fold) {
      runEnd = index + fold.ids.length;
      const isOpen = openFolds.has(fold.key);
      if (!isOpen && key === newMessagesLineId) lines.push({ kind: 'new', key });
      lines.push({ kind: 'fold', key, fold, isOpen });
      if (!isOpen) {
        above = messageOf(fold.ids.at(-1));
        index = runEnd - 1;
        continue;
      }
    }
    const message = messageOf(key);
    if (!isVisibleMessage(message)) continue;
    const isNewDay = !drawn || !isSameDay(drawn, message);
    if (isNewDay) lines.push({ kind: 'date', key, at: message.createdAt ?? 0 });
    if (key === newMessagesLineId) lines.push({ kind: 'new', key });
    if (message.isSystemMsg) lines.push({ kind: 'notice', key, message });
    else {
      const below = visibleFrom(list, index + 1, 1);
      const startsRun = isNewDay || !above || above.isSystemMsg || above.userId !== message.userId;
      const endsRun = !below || below.isSystemMsg || below.userId !== message.userId || !isSameDay(message, below);
      const showsTime = startsRun || (message.createdAt ?? 0) - (above?.createdAt ?? 0) >= PAUSE_MS;
      lines.push({ kind: 'message', key, message, startsRun, endsRun, showsTime });
    }
    drawn = message;
    above = message;
  }
  return lines;
}
