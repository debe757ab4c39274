import { verify } from 'node:crypto';
import type { HostNetwork } from '../../../../common/host/network/HostNetwork';
import { isPlainObject } from '../../../../common/isRecord';
import { compareVersions } from './compareVersions';

const MODEL_SERVER: string = import.meta.env.VITE_MODEL_SERVER || 'https://downloads.product.example';
export const DEFAULT_MANIFEST_URL = `${MODEL_SERVER}/vuzirodez-desktop/models/whisper/manifest.json`;

const FETCH_SILENCE_MS = 15_000;
const MOST_CHARACTERS = 1_048_576;
const LAST_RESORT = 'base.en';

interface ModelEntry {
  version: string;
  file: string;
  url: string;
  sha256: string;
  sizeBytes: number;
  minAppVersion?: string;
}

export interface ModelManifest {
  models: Record<string, unknown>;
  default?: unknown;
  signature?: unknown;
}

/**
 * Converts a value to JSON with sorted fields. Signatures are calculated from this text, so the same content must
 * always give the same text.
 */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(',')}]`;
  if (!isPlainObject(value)) return JSON.stringify(value) ?? 'null';
  const fields = Object.keys(value)
    .sort()
    .map((name) => `${JSON.stringify(name)}:${canonicalJson(value[name])}`);
  return `{${fields.join(',')}}`;
}

/**
 * Returns true when the signature of `models` is valid, or when there is no key to check the signature. The other
 * fields aren't signed.
 */
function verifyManifestSignature({ models, signature }: ModelManifest, publicKeyPem?: string | null): boolean {
  if (!publicKeyPem) return true;
  if (typeof signature !== 'string' || !signature) return false;
  try {
    return verify(null, Buffer.from(canonicalJson(models)), publicKeyPem, Buffer.from(signature, 'base64'));
  } catch {
    return false;
  }
}

async function readText(fetch: HostNetwork['fetch'], url: string): Promise<string> {
  const silence = new AbortController();
  const giveUp = () => silence.abort(new Error('manifest fetch timed out'));
  let timer = setTimeout(giveUp, FETCH_SILENCE_MS);
  try {
    const response = await fetch(url, { signal: silence.signal });
    if (response.status !== 200) throw new Error(`HTTP ${response.status} for ${url}`);
    let text = '';
    const decoder = new TextDecoder();
    for await (const piece of response.body ?? []) {
      clearTimeout(timer);
      timer = setTimeout(giveUp, FETCH_SILENCE_MS);
      text += decoder.decode(piece, { stream: true });
      if (text.length > MOST_CHARACTERS) throw new Error('manifest too large');
    }
    return text + decoder.decode();
  } finally {
    clearTimeout(timer);
  }
}

/** Downloads the list of speech models. Throws when its signature is invalid. */
export async function fetchManifest(
  fetch: HostNetwork['fetch'],
  url: string,
  publicKeyPem?: string | null,
): Promise<ModelManifest> {
  const text = await readText(fetch, url);
  let manifest: unknown;
  try {
    manifest = JSON.parse(text);
  } catch (error) {
    throw new Error(`manifest is not valid JSON: ${(error as Error).message}`);
  }
  if (!isPlainObject(manifest) || !isPlainObject(manifest.models)) {
    throw new Error(`malformed model manifest from ${url}`);
  }
  const { models } = manifest;
  if (!verifyManifestSignature({ ...manifest, models }, publicKeyPem)) {
    throw new Error('model manifest signature verification FAILED — refusing manifest');
  }
  return { ...manifest, models };
}

/**
 * The version and the file name of a speech model become parts of a path. So a name such as "../x", which leads to
 * another folder, must be rejected.
 */
export const isVersion = (value: unknown): value is string => typeof value === 'string' && /^\d+(\.\d+)*$/.test(value);
export const isPlainFileName = (value: unknown): value is string =>
  typeof value === 'string' && /^[^/\\:\0]+$/.test(value) && !/^\.+$/.test(value);

function usableEntry(entry: unknown): ModelEntry | null {
  if (!isPlainObject(entry)) return null;
  const { version, file, url, sha256, sizeBytes, minAppVersion } = entry;
  if (!isVersion(version) || !isPlainFileName(file)) return null;
  if (typeof url !== 'string' || !/^https?:\/\//i.test(url)) return null;
  if (typeof sha256 !== 'string' || !/^[\da-f]{64}$/i.test(sha256)) return null;
  if (typeof sizeBytes !== 'number' || !(sizeBytes > 0)) return null;
  return {
    version,
    file,
    url,
    sha256: sha256.toLowerCase(),
    sizeBytes,
    ...(typeof minAppVersion === 'string' && { minAppVersion }),
  };
}

export interface ChosenModel {
  key: string;
  entry: ModelEntry;
}

/**
 * Returns the preferred speech model, or the manifest's default if the preferred one is missing or invalid. Throws when
 * the default is missing or invalid too, or when this version of the app is too old for the model.
 */
export function chooseModel(
  { models, default: named }: ModelManifest,
  preferred: string | undefined,
  appVersion: string,
  log: (text: string) => void,
): ChosenModel {
  const fallback = typeof named === 'string' && named ? named : LAST_RESORT;
  const entryOf = (key: string) => (Object.hasOwn(models, key) ? usableEntry(models[key]) : null);
  const key = preferred && entryOf(preferred) ? preferred : fallback;
  if (preferred && key !== preferred) {
    log(`[modelManager] preferred model "${preferred}" not in manifest — falling back to "${key}"`);
  }
  const entry = entryOf(key);
  if (!entry) throw new Error(`model "${key}" missing or malformed in manifest`);
  if (entry.minAppVersion && compareVersions(entry.minAppVersion, appVersion) > 0) {
    throw new Error(`model "${key}" v${entry.version} requires app >= ${entry.minAppVersion}`);
  }
  return { key, entry };
}
