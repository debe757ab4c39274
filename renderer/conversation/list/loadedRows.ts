import type { Message } from '../../server/chatAdapters/records';
import { diffKeys } from './diffKeys';

/** The keys and heights of all loaded messages, including those that aren't drawn. */
export interface LoadedRows {
  keys: readonly string[];
  /** Estimated heights in pixels, one for each of the `keys`. `learnHeight` corrects them when the rows are drawn. */
  heights: number[];
}

type MessageOf = (key: string | undefined) => Message | undefined;

export const noRows: LoadedRows = { keys: [], heights: [] };

const ROW = 54;
const LINE = 20;
const LINE_CHARACTERS = 72;
const ATTACHMENT = 260;

/** Estimates the height of a row that hasn't been rendered. The better the estimate, the less the scroll bar jumps. */
function guessHeight(message: Message | undefined): number {
  if (!message || message.isDeleted) return 0;
  if (message.isSystemMsg) return LINE;
  const lines = Math.ceil(message.message.length / LINE_CHARACTERS);
  return ROW + LINE * Math.max(lines - 1, 0) + (message.attachments.length > 0 ? ATTACHMENT : 0);
}

/**
 * Returns the rows for a changed list of keys. Heights above the first change and below the last one are kept, and
 * those in between are estimated again.
 */
export function followKeys(known: LoadedRows, keys: readonly string[], messageOf: MessageOf): LoadedRows {
  if (known.keys === keys) return known;
  const { start, removed, added } = diffKeys(known.keys, keys);
  const guessed = keys.slice(start, start + added).map((key) => guessHeight(messageOf(key)));
  return { keys, heights: [...known.heights.slice(0, start), ...guessed, ...known.heights.slice(start + removed)] };
}

export function heightBetween({ heights }: Pick<LoadedRows, 'heights'>, first: number, end: number): number {
  let sum = 0;
  for (let index = first; index < end; index += 1) sum += heights[index] ?? 0;
  return sum;
}
