import { useMinuteClock } from '../controls/useMinuteClock';
import { DateTime } from './DateTime';

/** Returns a text such as "5 minutes ago" and keeps it up to date. Empty without a time. */
export function useAgo(at: number | null | undefined): string {
  useMinuteClock(Boolean(at));
  return at ? new DateTime(at).getAgo() : '';
}
