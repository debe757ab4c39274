/*
 * Encrypts and decrypts strings with AES-256-GCM. Both directions share one key, which is
 * requested from the keyring on first use and then remembered. The encrypted form is the IV, the
 * tag and the content in a row, and decryption cuts it at the same offsets.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { app } from './app';
import { keyringKey } from './keyringKey';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;

/** Asked for once: a keyring that the person leaves locked isn't asked again. */
let known: Buffer | null | undefined;

function key(): Buffer | null {
  if (known === undefined) known = keyringKey(app.getName(), randomBytes(KEY_BYTES));
  return known;
}

function availableKey(): Buffer {
  const available = key();
  if (!available) throw new Error('Encryption is not available.');
  return available;
}

/** Keeps secrets that only this application of this person can read. */
export const safeStorage = {
  isEncryptionAvailable: (): boolean => key() !== null,

  encryptString(text: string): Buffer {
    // Each call needs a new IV, because GCM breaks down when one repeats under the same key.
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv(CIPHER, availableKey(), iv);
    const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    // The tag exists only after `final`. Five ASCII letters give 12 + 16 + 5 = 33 bytes.
    return Buffer.concat([iv, cipher.getAuthTag(), content]);
  },

  decryptString(encrypted: Buffer): string {
    const decipher = createDecipheriv(CIPHER, availableKey(), encrypted.subarray(0, IV_BYTES), {
      authTagLength: TAG_BYTES,
    });
    decipher.setAuthTag(encrypted.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
    // `final` throws if the tag doesn't match, so altered data or a different key causes an error.
    return decipher.update(encrypted.subarray(IV_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8');
  },
};
