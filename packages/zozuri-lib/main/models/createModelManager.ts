import { mkdir, readdir, rm, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { HostNetwork } from '../../../../common/host/network/HostNetwork';
import { isDiskFull } from '../../../../common/isDiskFull';
import { messageOf } from '../../../../common/messageOf';
import type { ModelProgress, ModelStatus } from '../../../../common/zozuri/zozuriRecords';
import { guardedCallback } from '../libraryLog';
import { compareVersions } from './compareVersions';
import { downloadModel, sha256File, sizeOf } from './downloadModel';
import { activateModel, type InstalledModel, readInstalledModel } from './installedModel';
import {
  type ChosenModel,
  chooseModel,
  DEFAULT_MANIFEST_URL,
  fetchManifest,
  type ModelManifest,
} from './modelManifest';

/** Number of bytes that must stay free on the disk after a speech model was downloaded. */
const SPARE_BYTES = 500 * 1024 * 1024;
/** Milliseconds to wait after the first and after the second failed attempt to download a speech model. */
const PAUSES_MS = [2000, 4000];

export interface ModelManagerOptions {
  modelsDir: string;
  appVersion: string;
  manifestUrl?: string;
  /**
   * Name of the preferred speech model. If the list of available models doesn't contain it, the default model is used.
   */
  model?: string;
  /** Key that verifies the signature of the list of speech models. Without a key, the signature isn't checked. */
  publicKeyPem?: string;
  log?: (text: string) => void;
  onStatus?: (status: ModelStatus) => void;
  onProgress?: (progress: ModelProgress) => void;
  /** Sends requests with the host's network settings, such as a proxy. */
  fetch?: HostNetwork['fetch'];
  /** Returns the number of free bytes on the disk that contains the folder. */
  readFreeSpace?: (folder: string) => Promise<number>;
}

type ReadyModel =
  | (InstalledModel & { source: 'installed' | 'downloaded' })
  | { path: string; model: 'dev-override'; version: 'dev'; source: 'dev-override' };

/** An error that would happen again at every retry, for example a full disk. */
class LastingFailure extends Error {
  constructor(
    message: string,
    readonly code?: 'ENOSPACE',
  ) {
    super(message);
  }
}

const noSpaceFor = (bytes: number) =>
  new LastingFailure(
    `not enough disk space for the transcription model (${Math.ceil(bytes / 1024 / 1024)} MB needed)`,
    'ENOSPACE',
  );

const freeSpaceOf = async (folder: string) => {
  const { bavail, bsize } = await statfs(folder);
  return bavail * bsize;
};

/**
 * Downloads and verifies the speech model for transcribing on this computer. An interrupted download continues where it
 * stopped.
 */
export function createModelManager({
  modelsDir,
  appVersion,
  manifestUrl,
  model: preferred,
  publicKeyPem,
  log = () => {},
  onStatus,
  onProgress,
  fetch = globalThis.fetch,
  readFreeSpace = freeSpaceOf,
}: ModelManagerOptions) {
  if (!modelsDir) throw new Error('createModelManager: modelsDir is required');
  if (!appVersion) throw new Error('createModelManager: appVersion is required');
  const downloads = join(modelsDir, 'downloads');
  const callbackLog = { info: log, warn: log, error: log };
  const tellStatus = guardedCallback(onStatus, '[modelManager] onStatus', callbackLog);
  const tellProgress = guardedCallback(onProgress, '[modelManager] onProgress', callbackLog);

  let status: ModelStatus = { state: 'not-downloaded' };
  let ensuring: Promise<ReadyModel> | null = null;
  /** Running downloads, keyed by checksum. Simultaneous requests for the same model share one download. */
  const running = new Map<string, Promise<InstalledModel>>();

  function setStatus(next: ModelStatus): void {
    status = next;
    tellStatus({ ...next });
  }

  function use(installed: InstalledModel, source: 'installed' | 'downloaded' = 'installed'): ReadyModel {
    const { model, version, path } = installed;
    setStatus({ state: 'ready', model, version, path });
    return { ...installed, source };
  }

  const readManifest = () =>
    fetchManifest(
      fetch,
      process.env.ZOZURI_WHISPER_MANIFEST_URL || manifestUrl || DEFAULT_MANIFEST_URL,
      process.env.ZOZURI_WHISPER_PUBLIC_KEY_PEM || publicKeyPem,
    );

  const choose = (manifest: ModelManifest) => chooseModel(manifest, preferred, appVersion, log);

  async function receive({ entry }: ChosenModel, file: string): Promise<void> {
    for (let attempt = 1; (await sizeOf(file)) !== entry.sizeBytes; attempt += 1) {
      try {
        await downloadModel({ fetch, url: entry.url, file, sizeBytes: entry.sizeBytes, onProgress: tellProgress });
        return;
      } catch (error) {
        log(`[modelManager] download attempt ${attempt} failed: ${messageOf(error)}`);
        if (isDiskFull(error)) throw noSpaceFor(entry.sizeBytes);
        const wait = PAUSES_MS[attempt - 1];
        if (wait === undefined) throw error;
        await pause(wait);
      }
    }
  }

  async function loadAndActivate(chosen: ChosenModel): Promise<InstalledModel> {
    const { key: model, entry } = chosen;
    const { version, sha256, sizeBytes } = entry;
    await mkdir(downloads, { recursive: true });
    const free = await readFreeSpace(modelsDir).catch(() => Number.POSITIVE_INFINITY);
    if (free < sizeBytes + SPARE_BYTES) throw noSpaceFor(sizeBytes);
    // The file name contains the model's checksum. Otherwise, the download of a new version could continue the
    // unfinished file of an old one.
    const file = join(downloads, `${sha256}.part`);
    setStatus({ state: 'downloading', model, version });
    await receive(chosen, file);
    setStatus({ state: 'verifying', model, version });
    const digest = await sha256File(file);
    if (digest !== sha256) {
      await rm(file, { force: true });
      throw new Error(`model checksum mismatch (expected ${sha256}, got ${digest})`);
    }
    const installed = await activateModel(modelsDir, file, chosen, log);
    await removeLeftDownloads();
    return installed;
  }

  async function removeLeftDownloads(): Promise<void> {
    const names = await readdir(downloads).catch(() => []);
    const left = names.filter((name) => !running.has(name.replace('.part', '')));
    await Promise.all(left.map((name) => rm(join(downloads, name), { force: true }).catch(() => {})));
  }

  function load(chosen: ChosenModel): Promise<InstalledModel> {
    const { sha256 } = chosen.entry;
    const loading = running.get(sha256) ?? loadAndActivate(chosen).finally(() => running.delete(sha256));
    running.set(sha256, loading);
    return loading;
  }

  async function ensure(): Promise<ReadyModel> {
    const override = process.env.ZOZURI_WHISPER_MODEL_PATH;
    if (override) {
      if ((await sizeOf(override)) === 0) throw new LastingFailure(`ZOZURI_WHISPER_MODEL_PATH not found: ${override}`);
      log(`[modelManager] using dev-override model: ${override}`);
      setStatus({ state: 'ready', model: 'dev-override', path: override });
      return { path: override, model: 'dev-override', version: 'dev', source: 'dev-override' };
    }
    await mkdir(modelsDir, { recursive: true });
    const installed = await readInstalledModel(modelsDir);
    if (!installed) {
      const manifest = await readManifest().catch((error: unknown) => {
        throw new Error(
          `transcription model is not downloaded yet and the model service is unreachable (${messageOf(error)})`,
        );
      });
      return use(await load(choose(manifest)), 'downloaded');
    }
    if (!preferred || preferred === installed.model) return use(installed);
    const manifest = await readManifest().catch((error: unknown) => {
      log(`[modelManager] manifest unreachable — keeping installed ${installed.model} (${messageOf(error)})`);
    });
    if (!manifest) return use(installed);
    try {
      const chosen = choose(manifest);
      if (chosen.key !== installed.model) return use(await load(chosen), 'downloaded');
    } catch (error) {
      log(`[modelManager] model switch failed (non-fatal): ${messageOf(error)}`);
    }
    return use(installed);
  }

  return {
    /**
     * Returns the speech model. Downloads it first if none is installed, or if another model is now preferred.
     * Simultaneous calls share the result.
     */
    ensureModel(): Promise<ReadyModel> {
      ensuring ??= ensure()
        .catch((error: unknown) => {
          setStatus({ state: 'error', error: messageOf(error), retryable: !(error instanceof LastingFailure) });
          throw error;
        })
        .finally(() => {
          ensuring = null;
        });
      return ensuring;
    },

    /** Replaces the installed speech model if there is a newer version, or if another model is now preferred. */
    async checkForUpdate(): Promise<{ updated: false } | { updated: true; version: string }> {
      const installed = process.env.ZOZURI_WHISPER_MODEL_PATH ? null : await readInstalledModel(modelsDir);
      if (!installed) return { updated: false };
      try {
        const chosen = choose(await readManifest());
        const { version } = chosen.entry;
        const isSameModel = chosen.key === installed.model;
        if (isSameModel && compareVersions(version, installed.version) <= 0) return { updated: false };
        const change = isSameModel
          ? `model update available: ${installed.version} → ${version}`
          : `model switch available: ${installed.model} → ${chosen.key}`;
        log(`[modelManager] ${change} (background download)`);
        use(await load(chosen), 'downloaded');
        return { updated: true, version };
      } catch (error) {
        log(`[modelManager] update check failed (non-fatal): ${messageOf(error)}`);
        use(installed);
        return { updated: false };
      }
    },

    getStatus: (): ModelStatus => ({ ...status }),

    /** Returns the path of the installed speech model. Null when none is installed. Never starts a download. */
    async getActiveModelPath(): Promise<string | null> {
      const override = process.env.ZOZURI_WHISPER_MODEL_PATH;
      if (override && (await sizeOf(override)) > 0) return override;
      return (await readInstalledModel(modelsDir))?.path ?? null;
    },
  };
}
