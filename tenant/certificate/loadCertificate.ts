import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, randomUUID } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { makeCertificate } from './makeCertificate';

export interface TenantCertificate {
  /** The private key as PEM. */
  key: string;
  /** The self-signed certificate as PEM. */
  ca: string;
  /** SHA-256 of the public key, as base64. */
  spkiHash: string;
}

/** Loads or creates the key. If several test processes start at once, they all use the key that was saved first. */
function loadKey(cacheFolder: string): string {
  const path = join(cacheFolder, 'tenant-key.pem');
  try {
    return readFileSync(path, 'utf8');
  } catch {
    mkdirSync(cacheFolder, { recursive: true });
  }
  const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const draft = `${path}.${randomUUID()}`;
  writeFileSync(draft, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600 });
  try {
    linkSync(draft, path);
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code !== 'EEXIST') throw failure;
  } finally {
    rmSync(draft);
  }
  return readFileSync(path, 'utf8');
}

/**
 * Returns the server's key and certificate. The key is kept between runs, so that browsers continue to trust it. The
 * certificate is created at every start.
 */
export function loadCertificate(cacheFolder: string, hostNames: string[]): TenantCertificate {
  const key = loadKey(cacheFolder);
  const privateKey = createPrivateKey(key);
  const publicKey = createPublicKey(privateKey).export({ type: 'spki', format: 'der' });
  return {
    key,
    ca: makeCertificate(privateKey, hostNames),
    spkiHash: createHash('sha256').update(publicKey).digest('base64'),
  };
}
