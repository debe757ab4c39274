import { log } from '../log/log';
import { platform } from '../platform/platform';

export async function makeThumbnail(path: string): Promise<string> {
  const image = platform.nativeImage.createFromPath(path);
  if (!image) throw new Error(`No image can be read at the path of the thumbnail.`);
  return image.resize({ width: 80, height: 70, quality: 'good' }).toDataURL();
}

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
