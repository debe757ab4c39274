import { useMinuteClock } from '../controls/useMinuteClock';
import { DateTime } from './DateTime';

/** How long ago it was, in words that stay true while they are shown; empty for no time. */
export function useAgo(at: number | null | undefined): string {
  useMinuteClock(Boolean(at));
  return at ? new DateTime(at).getAgo() : '';
}
