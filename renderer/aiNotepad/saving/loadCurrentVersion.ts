/** Milliseconds after which a response may be outdated. It can have arrived just before the computer went to sleep. */
const OUTDATED_MS = 10_000;

/**
 * Loads the server's version of a text, into which the user's changes will be merged. If that takes long, loads it once
 * more, because the user may have changed the text on another device while this computer slept.
 */
export async function loadCurrentVersion<Version>(load: () => Promise<Version>): Promise<Version> {
  const askedAt = Date.now();
  const version = await load();
  return Date.now() - askedAt > OUTDATED_MS ? load() : version;
}
