/*
 * Keeps a list of unfinished zips per account in local storage, so that they can be resumed after
 * a restart.
 */
import { log } from '../../foundation/log/log';

const MOST_REMEMBERED = 50;
const keyOf = (account: string) => `driveZipPending:${account}`;

/** Returns the IDs of the zips that the account has requested but not saved yet, newest first. */
export function readPendingZips(account: string): string[] {
  try {
    const zipIds: unknown = JSON.parse(localStorage.getItem(keyOf(account)) ?? '[]');
    // Drops entries that aren't strings, because the stored text may have any shape.
    return Array.isArray(zipIds) ? zipIds.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function writePendingZips(account: string, zipIds: string[]): void {
  try {
    // The newest ID comes first, so the cut drops the oldest ones.
    localStorage.setItem(keyOf(account), JSON.stringify(zipIds.slice(0, MOST_REMEMBERED)));
  } catch {
    log.warn('[Drive/zip]', 'Could not remember a zip for the next launch');
  }
}

const others = (account: string, zipId: string) => readPendingZips(account).filter((id) => id !== zipId);

/**
 * Taking the ID out first moves a known zip to the front instead of listing it twice.
 */
export const rememberZip = (account: string, zipId: string): void =>
  writePendingZips(account, [zipId, ...others(account, zipId)]);

export const forgetZip = (account: string, zipId: string): void => writePendingZips(account, others(account, zipId));
