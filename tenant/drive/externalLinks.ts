/*
 * Creates public links to drive items, describes them for clients and finds the item behind a
 * token. Links are stored in the item's own `links` list, so `findLink` goes through the items of
 * the company. Whether a link still works is worked out from the clock and its download count on
 * each request, not stored.
 */
import { createHmac, randomBytes } from 'node:crypto';
import { DAY_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import { signAddress } from '../files/signedAddress';
import { refuse } from '../http/refuse';
import { isTrashed } from './driveAccess';
import { driveSettings } from './driveConfig';
import { driveOf, nextDriveId } from './driveOf';
import type { DriveItem, ExternalLink } from './driveRecords';

/**
 * The token is part of the hashed text, so the same password gives a different mark on each link.
 * A check must pass the token of the same link.
 */
export const markOf = (company: Company, token: string, password: string): string =>
  createHmac('sha256', company.secret).update(`${token} ${password}`).digest('hex');

interface LinkOptions {
  password?: string;
  expires_at?: string;
  download_limit?: number;
}

export function makeExternalLink(company: Company, item: DriveItem, options: LinkOptions): ExternalLink {
  const latest = company.now() + driveSettings.external_link_max_days * DAY_MS;
  const expiresAt = options.expires_at ? Date.parse(options.expires_at) : latest;
  // The client's clock may be ahead, so `expires_at` may be up to an hour after `latest`.
  if (!(expiresAt > company.now() && expiresAt <= latest + DAY_MS / 24)) {
    // An unreadable date ends up here too: `Date.parse` returns NaN, every comparison with NaN is
    // false, and the condition above is negated.
    refuse(422, 'invalid_expiry', `A link lasts at most ${driveSettings.external_link_max_days} days.`);
  }
  const token = randomBytes(12).toString('base64url');
  const link: ExternalLink = {
    id: nextDriveId(company),
    token,
    passwordMark: options.password ? markOf(company, token, options.password) : null,
    expiresAt,
    downloadLimit: options.download_limit ?? null,
    downloads: 0,
  };
  item.links.unshift(link);
  return link;
}

function linkState(company: Company, link: ExternalLink): 'live' | 'expired' | 'used_up' {
  // Expiry is reported first, even if the limit is also reached. With a limit of 3, the link is
  // `used_up` once 3 downloads are counted; a null limit means no limit.
  if (link.expiresAt <= company.now()) return 'expired';
  return link.downloadLimit !== null && link.downloads >= link.downloadLimit ? 'used_up' : 'live';
}

export const linkPayload = (company: Company, link: ExternalLink) => ({
  id: link.id,
  public_url: `${company.address}/s/${link.token}`,
  password_required: link.passwordMark !== null,
  expires_at: isoTime(link.expiresAt),
  download_limit: link.downloadLimit,
  download_count: link.downloads,
  state: linkState(company, link),
});

/**
 * Returns the file or folder behind a public link. Null when the link no longer works, for example because it has
 * expired.
 */
export function findLink(company: Company, token: string | undefined): { item: DriveItem; link: ExternalLink } | null {
  for (const item of driveOf(company).items.values()) {
    const link = item.links.find((each) => each.token === token);
    // The first match decides, so an expired link or a trashed item ends the search with null.
    if (link) return linkState(company, link) === 'live' && !isTrashed(item) ? { item, link } : null;
  }
  return null;
}

export const downloadAddress = (company: Company, link: ExternalLink, file: DriveItem): string =>
  signAddress(company, `/s/${link.token}/files/${file.id}`, 'GET');
