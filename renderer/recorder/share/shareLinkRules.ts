import { clamp } from '../../../common/clamp';
import { DAY_MS } from '../../../common/durations';
import type { ShareLink } from '../service/recorderRecords';

/** False for revoked links, and for links that the server has created automatically. */
export const isListedLink = ({ auto, revoked_at: revokedAt, status }: ShareLink): boolean =>
  !auto && !revokedAt && !/revoked/i.test(status ?? '');

export const isActiveLink = ({ status }: ShareLink): boolean => !status || status.toLowerCase() === 'active';

/** Limits the entered number of days to the allowed range. An empty field counts as one day. */
export const clampLinkDays = (days: number, most: number): number => clamp(Number.isFinite(days) ? days : 0, 1, most);

export const linkExpiry = (days: number): string => new Date(Date.now() + days * DAY_MS).toISOString();
