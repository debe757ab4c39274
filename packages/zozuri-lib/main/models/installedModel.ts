/*
 * Keeps track of the speech model in use through one record, `installed.json`, beside one folder
 * per version. Activation moves the finished download into its version folder, writes the record,
 * then deletes older version folders. Reading follows the record back to the file and returns null
 * for whatever it can't use, so callers treat a damaged installation like a missing one.
 */
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { moveIntoPlace } from '../../../../common/host/moveIntoPlace';
import { replaceFileSync } from '../../../../common/host/replaceFile';
import { isPlainObject } from '../../../../common/isRecord';
import { messageOf } from '../../../../common/messageOf';
import { compareVersions } from './compareVersions';
import { type ChosenModel, isPlainFileName, isVersion } from './modelManifest';

/** Content of `installed.json`, which describes the speech model in use. */
interface ActiveModel {
  model: string;
  version: string;
  file: string;
  sha256: string;
  activatedAt: string;
}

export type InstalledModel = ActiveModel & { path: string };

/**
 * Counts version folders, not models: two models with the same version share a folder.
 */
const KEPT_VERSIONS = 2;
const recordIn = (modelsDir: string) => join(modelsDir, 'installed.json');

/** Returns the speech model in use. Null when none is installed, or when its file is missing or empty. */
export async function readInstalledModel(modelsDir: string): Promise<InstalledModel | null> {
  try {
    const record: unknown = JSON.parse(await readFile(recordIn(modelsDir), 'utf8'));
    // These values come from disk and become parts of a path, so they must pass the same checks as
    // manifest entries.
    if (!isPlainObject(record) || !isVersion(record.version) || !isPlainFileName(record.file)) return null;
    const path = join(modelsDir, record.version, record.file);
    return (await stat(path)).size > 0 ? { ...(record as unknown as ActiveModel), path } : null;
  } catch {
    return null;
  }
}

/** Starts to use a downloaded speech model. If this fails, the previous model stays in use. */
export async function activateModel(
  modelsDir: string,
  download: string,
  { key, entry }: ChosenModel,
  log: (text: string) => void,
): Promise<InstalledModel> {
  const folder = join(modelsDir, entry.version);
  const path = join(folder, entry.file);
  await mkdir(folder, { recursive: true });
  // The file must be in place before the record names it. If the move throws, `installed.json`
  // still holds the previous record.
  await moveIntoPlace(download, path);
  const record: ActiveModel = {
    model: key,
    version: entry.version,
    file: entry.file,
    sha256: entry.sha256,
    activatedAt: new Date().toISOString(),
  };
  replaceFileSync(recordIn(modelsDir), JSON.stringify(record, null, 2));
  log(`[modelManager] activated ${key} v${entry.version} at ${path}`);
  await removeOldVersions(modelsDir, entry.version, log);
  return { ...record, path };
}

async function removeOldVersions(modelsDir: string, active: string, log: (text: string) => void): Promise<void> {
  const names = await readdir(modelsDir).catch(() => []);
  // Newest first, compared by number: 1.10.0 comes before 1.9.2. Names that aren't versions, such
  // as `downloads`, are never candidates for deletion.
  const versions = names.filter(isVersion).toSorted((a, b) => compareVersions(b, a));
  for (const version of versions.slice(KEPT_VERSIONS)) {
    // The active version can be older than the two newest folders, for example 1.2.0 beside 1.4.0
    // and 1.3.0.
    if (version === active) continue;
    try {
      await rm(join(modelsDir, version), { recursive: true, force: true });
      log(`[modelManager] GC removed old model version ${version}`);
    } catch (error) {
      // The new model is already active here, so a failed deletion is only logged.
      log(`[modelManager] GC failed for ${version}: ${messageOf(error)}`);
    }
  }
}
