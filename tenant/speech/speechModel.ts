import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { zipSync } from 'fflate';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { refuse } from '../http/refuse';
import { type Blob, storeBlob } from '../recorder/blobs';

export const MODELS_PATH = '/vuzirodez-desktop/models/whisper';
export const MODEL_FILE = 'base.en.zip';

/** Folder with the speech model of the Debian package `pocketsphinx-en-us`. */
const SOURCE = '/usr/share/pocketsphinx/model/en-us';
/**
 * Date of all files in the speech model's zip. It is fixed, so that interrupted downloads can continue after a restart
 * of the mock server.
 */
const PACKED_AT = '2020-01-01';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
/** With this key, clients check the signature of the list of speech models. */
export const modelPublicKeyPem = publicKey.export({ type: 'spki', format: 'pem' }) as string;

function packModel(): Uint8Array {
  if (!existsSync(SOURCE)) refuse(404, 'not_found', 'This machine has no speech model (pocketsphinx-en-us).');
  const entries = readdirSync(SOURCE, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const paths = entries.map(({ parentPath, name }) => join(parentPath, name)).toSorted();
  const packed = paths.map((path) => [path.slice(SOURCE.length + 1), new Uint8Array(readFileSync(path))]);
  return zipSync(Object.fromEntries(packed), { level: 0, mtime: PACKED_AT });
}

interface SpeechModel {
  blob: Blob;
  sha256: string;
  sizeBytes: number;
}

/** Returns a function that provides the speech model as a zip. The zip is created at the first call. */
export const speechModelOf = perCompany((company: Company) => {
  let made: Promise<SpeechModel> | null = null;
  const make = async () => {
    const bytes = packModel();
    const blob = await storeBlob(company, MODEL_FILE, 'application/zip', bytes);
    return { blob, sha256: createHash('sha256').update(bytes).digest('hex'), sizeBytes: bytes.length };
  };
  return () => {
    made ??= make();
    return made;
  };
});

export async function modelManifest(company: Company, origin: string): Promise<Record<string, unknown>> {
  const { sha256, sizeBytes } = await speechModelOf(company)();
  // The fields must be in alphabetical order, because clients sort them before they check the signature.
  const entry = { file: MODEL_FILE, sha256, sizeBytes, url: `${origin}${MODELS_PATH}/${MODEL_FILE}`, version: '1.0' };
  const models = { 'base.en': entry };
  const signature = sign(null, Buffer.from(JSON.stringify(models)), privateKey).toString('base64');
  return { models, default: 'base.en', signature };
}
