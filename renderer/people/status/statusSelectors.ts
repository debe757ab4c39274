import type { RootState } from '../../foundation/store/store';

interface Pause {
  dnd?: boolean;
  /** Milliseconds; null pauses until the person ends it. */
  dndUntil?: number | null;
}

export const selectOwnStatus = (state: RootState): Pause | null => state.status?.own ?? null;

export function isDndActive(status: Pause | null | undefined, now = Date.now()): boolean {
  return status?.dnd === true && (!status.dndUntil || status.dndUntil > now);
}
