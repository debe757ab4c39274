import { log } from '../log/log';

export function readFileAsDataURL(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

/** A notification waits for its picture, so it must not wait for a server that doesn't respond. */
const TIMEOUT_MS = 3000;

/** Null when the file can't be loaded in time. */
export async function toDataURLUsingFetch(address: string): Promise<string | null> {
  try {
    const response = await fetch(address, { signal: AbortSignal.timeout(TIMEOUT_MS) });
    return await readFileAsDataURL(await response.blob());
  } catch (error) {
    log.error(`[utils toDataURLUsingFetch] ${address}`, error);
    return null;
  }
}
