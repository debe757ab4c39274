/*
 * Supplies the release notes for the current channel, from memory while they are recent and
 * otherwise from the network. `readChangelog` asks `freshNotes` first, then validates what
 * `readDocument` returns and stores it in `cached`.
 */
import { readFile } from 'node:fs/promises';
import { app } from 'electron';
import { messageOf } from '../../common/messageOf';
import { type ReleaseNotes, validateReleaseNotes } from '../../common/releaseNotes';
import { hostLog } from '../hostLog';
import { changelogAddress, fetchJson } from './updateFeed';
import { isOnline } from './updaterHost';
import { getUpdateState } from './updateState';

const FRESH_MS = 600_000;

let cached: { notes: ReleaseNotes; readAt: number } | null = null;

function freshNotes(): ReleaseNotes | null {
  if (!cached || Date.now() - cached.readAt >= FRESH_MS) return null;
  const { availableVersion } = getUpdateState();
  const isListed = cached.notes.releases.some(({ version }) => version === availableVersion);
  // Recent notes are still passed over if they don't list the available version. With 2.1.0
  // available and notes that end at 2.0.0, the changelog is read again.
  return !availableVersion || isListed ? cached.notes : null;
}

async function readDocument(): Promise<unknown> {
  const { channel } = getUpdateState();
  // In `KV_CHANGELOG_URL`, developers can set another address or file, to preview release notes that aren't published
  // yet.
  const own = app.isPackaged ? undefined : process.env.KV_CHANGELOG_URL;
  // A value that doesn't begin with http: or https: is taken as a file path, which also works
  // offline.
  if (own && !/^https?:/i.test(own)) return JSON.parse(await readFile(own, 'utf8'));
  const address = own || (channel && changelogAddress(channel));
  return address && isOnline() ? fetchJson(address) : null;
}

/** Returns the release notes of this channel. Null when they can't be read. */
export async function readChangelog(): Promise<ReleaseNotes | null> {
  const fresh = freshNotes();
  if (fresh) return fresh;
  try {
    const notes = validateReleaseNotes(await readDocument());
    // Notes that fail validation aren't stored, so the next call reads again instead of waiting
    // ten minutes.
    if (notes) cached = { notes, readAt: Date.now() };
    return notes;
  } catch (error) {
    hostLog.warn('[autoUpdater] the online changelog could not be read', messageOf(error));
    return null;
  }
}
