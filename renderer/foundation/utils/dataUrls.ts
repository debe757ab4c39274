import { log } from '../log/log';

export function readFileAsDataURL(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

export async function toDataURLUsingFetch(address: string): Promise<string | null> {
  try {
    return await readFileAsDataURL(await (await fetch(address)).blob());
  } catch (error) {
    log.error(`[utils toDataURLUsingFetch] ${address}`, error);
    return null;
  }
}
