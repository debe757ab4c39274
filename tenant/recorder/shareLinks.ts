/*
 * Creates share links and keeps the automatic public link in step with a recording's visibility.
 * Revoked links stay in the list with the time of their revocation, so going from "anyone" to
 * "private" and back creates a second link with a new token.
 */
import { randomBytes } from 'node:crypto';
import type { Company } from '../company/Company';
import { nextRecorderId, type Recording, type ShareLink, type Visibility } from './recordings';

export function makeLink(company: Company, recording: Recording, given: Partial<ShareLink> = {}): ShareLink {
  const link: ShareLink = {
    id: nextRecorderId(company),
    token: randomBytes(9).toString('base64url'),
    label: null,
    auto: false,
    expiresAt: null,
    revokedAt: null,
    hasPassword: false,
    requireEmail: false,
    allowDownload: false,
    maxViews: null,
    views: 0,
    ...given,
  };
  recording.links.unshift(link);
  return link;
}

/**
 * Changes who can open a recording. The value "anyone" creates a public link, and any other value revokes that link.
 */
export function setVisibility(company: Company, recording: Recording, visibility: Visibility): void {
  recording.visibility = visibility;
  // Links made by hand aren't touched by a change of visibility. Setting "anyone" twice keeps the
  // existing link, because one is still open.
  const open = recording.links.filter(({ auto, revokedAt }) => auto && revokedAt === null);
  if (visibility !== 'anyone') for (const link of open) link.revokedAt = company.now();
  else if (open.length === 0) makeLink(company, recording, { auto: true });
}
