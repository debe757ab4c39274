import { DAY_MS } from '../../../common/durations';
import type { ShareLink } from '../service/recorderRecords';

/** Links that the visibility makes by itself, and those that no longer open, are none to manage. */
export const isListedLink = ({ auto, revoked_at: revokedAt, status }: ShareLink): boolean =>
  !auto && !revokedAt && !/revoked/i.test(status ?? '');

export const isActiveLink = ({ status }: ShareLink): boolean => !status || status.toLowerCase() === 'active';

/** The days that a link may live; a field without a number counts as 0. */
export const clampLinkDays = (days: number, most: number): number =>
  Math.min(Math.max(Number.isFinite(days) ? days : 0, 1), most);

export const linkExpiry = (days: number): string => new Date(Date.now() + days * DAY_MS).toISOString();
