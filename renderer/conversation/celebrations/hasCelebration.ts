import { detectCelebration } from './detectCelebration';

export const hasCelebration = (text: string | null | undefined): boolean => detectCelebration(text) !== null;

/** Checks both, because an unsent message is stored by its key and a sent one by its ID. */
export const isCelebrated = ({ key, id }: { key: string; id: string }, ids: ReadonlySet<string>): boolean =>
  ids.has(key) || ids.has(id);
