import { md5 } from '@noble/hashes/legacy.js';

const SLICE_BYTES = 8 * 1024 * 1024;

/**
 * Returns the MD5 in Base64. Storage servers need MD5, and the browser's `crypto.subtle` doesn't support it. Reads the
 * file in slices, because it may be larger than the memory.
 */
export async function fileChecksum(file: Blob): Promise<string> {
  const hash = md5.create();
  for (let at = 0; at < file.size; at += SLICE_BYTES) {
    hash.update(new Uint8Array(await file.slice(at, at + SLICE_BYTES).arrayBuffer()));
  }
  return btoa(String.fromCharCode(...hash.digest()));
}
