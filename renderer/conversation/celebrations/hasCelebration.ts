import { detectCelebration } from './detectCelebration';

export const hasCelebration = (text: string | null | undefined): boolean => detectCelebration(text) !== null;

/** A message is known by its key while it is unsent, and by its id afterwards. */
export const isCelebrated = ({ key, id }: { key: string; id: string }, ids: ReadonlySet<string>): boolean =>
  ids.has(key) || ids.has(id);
