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

/** Model of the installed speech recognition package. */
const SOURCE = '/usr/share/pocketsphinx/model/en-us';
/** A fixed date, so that the file is identical after a restart and interrupted downloads can continue. */
const PACKED_AT = '2020-01-01';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
/** Clients verify the list of models with this key. */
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

/** Returns a function that packs the speech model when it is first called. */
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
  // The signature covers the JSON without spaces and with sorted keys.
  const entry = { file: MODEL_FILE, sha256, sizeBytes, url: `${origin}${MODELS_PATH}/${MODEL_FILE}`, version: '1.0' };
  const models = { 'base.en': entry };
  const signature = sign(null, Buffer.from(JSON.stringify(models)), privateKey).toString('base64');
  return { models, default: 'base.en', signature };
}
