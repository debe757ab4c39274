import type { Message } from '../../server/chatAdapters/records';
import { keyChange } from './keyChange';

/** The loaded messages with the height of each, which is what the list knows of them without drawing them. */
export interface LoadedRows {
  keys: readonly string[];
  /** In pixels and in the order of the keys: measured once a row was drawn, a guess before. */
  heights: number[];
}

type MessageOf = (key: string | undefined) => Message | undefined;

export const noRows: LoadedRows = { keys: [], heights: [] };

const ROW = 54;
const LINE = 20;
const LINE_CHARACTERS = 72;
const PICTURE = 260;

/** A fair guess keeps the scroll bar steady. */
function guessHeight(message: Message | undefined): number {
  if (!message || message.isDeleted) return 0;
  if (message.isSystemMsg) return LINE;
  const lines = Math.ceil(message.message.length / LINE_CHARACTERS);
  return ROW + LINE * Math.max(lines - 1, 0) + (message.attachments.length > 0 ? PICTURE : 0);
}

/** The rows for other keys: only the messages that came are looked at. */
export function followKeys(known: LoadedRows, keys: readonly string[], messageOf: MessageOf): LoadedRows {
  if (known.keys === keys) return known;
  const { start, removed, added } = keyChange(known.keys, keys);
  const guessed = keys.slice(start, start + added).map((key) => guessHeight(messageOf(key)));
  return { keys, heights: [...known.heights.slice(0, start), ...guessed, ...known.heights.slice(start + removed)] };
}

export function heightBetween({ heights }: Pick<LoadedRows, 'heights'>, first: number, end: number): number {
  let sum = 0;
  for (let index = first; index < end; index += 1) sum += heights[index] ?? 0;
  return sum;
}
