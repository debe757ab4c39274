import { DAY_MS } from '../../../common/durations';
import type { ShareLink } from '../service/recorderRecords';

/**
 * True for links that the user can manage. Revoked links are left out, and so are those that the server creates by
 * itself because of the recording's visibility.
 */
export const isListedLink = ({ auto, revoked_at: revokedAt, status }: ShareLink): boolean =>
  !auto && !revokedAt && !/revoked/i.test(status ?? '');

export const isActiveLink = ({ status }: ShareLink): boolean => !status || status.toLowerCase() === 'active';

/** Returns the allowed lifetime that is closest to the entered one. An empty field counts as one day. */
export const clampLinkDays = (days: number, most: number): number =>
  Math.min(Math.max(Number.isFinite(days) ? days : 0, 1), most);

export const linkExpiry = (days: number): string => new Date(Date.now() + days * DAY_MS).toISOString();
