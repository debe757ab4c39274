import { detectCelebration } from './detectCelebration';

export const hasCelebration = (text: string | null | undefined): boolean => detectCelebration(text) !== null;

/**
 * True when the message's effect was already played. The message gets a new ID when it has been sent, but its key stays
 * the same, so both are checked.
 */
export const isCelebrated = ({ key, id }: { key: string; id: string }, ids: ReadonlySet<string>): boolean =>
  ids.has(key) || ids.has(id);
