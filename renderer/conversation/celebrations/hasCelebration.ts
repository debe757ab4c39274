import { detectCelebration } from './detectCelebration';

export const hasCelebration = (text: string | null | undefined): boolean => detectCelebration(text) !== null;

/**
 * True when the effect of the message was already played or skipped. Checks the key too, because the ID changes when
 * the message has been sent.
 */
export const isCelebrated = ({ key, id }: { key: string; id: string }, ids: ReadonlySet<string>): boolean =>
  ids.has(key) || ids.has(id);
