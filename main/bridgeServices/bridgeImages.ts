import { type NativeImage, nativeImage } from 'electron';
import type { ImageSize } from '../../common/bridgeApi';
import type { ImageLoadRequest } from '../../common/bridgeServices';
import { isFileAccessGranted } from '../grantedFiles';
import { Refusal } from './logBridgeFailure';

function sourceOf({ path, dataUrl }: Partial<ImageLoadRequest>): NativeImage {
  if (typeof path === 'string') {
    if (!isFileAccessGranted(path)) throw new Refusal('refused a file that is not the person’s');
    return nativeImage.createFromPath(path);
  }
  if (typeof dataUrl === 'string') return nativeImage.createFromDataURL(dataUrl);
  return nativeImage.createEmpty();
}

const pixels = (value: unknown) => (typeof value === 'number' && value >= 1 ? Math.round(value) : undefined);

function resized(image: NativeImage, size: ImageSize | undefined): NativeImage {
  const width = pixels(size?.width);
  const height = pixels(size?.height);
  if (image.isEmpty() || (!width && !height)) return image;
  const quality = size?.quality === 'good' || size?.quality === 'better' ? size.quality : 'best';
  return image.resize({ ...(width && { width }), ...(height && { height }), quality });
}

function imageFrom(recipe: unknown): NativeImage {
  const { sizes, ...source } = (recipe ?? {}) as Partial<ImageLoadRequest>;
  return (Array.isArray(sizes) ? sizes : []).reduce(resized, sourceOf(source));
}

export const dataUrlOf = (recipe: unknown): string => imageFrom(recipe).toDataURL();
export const sizeOf = (recipe: unknown): { width: number; height: number } => imageFrom(recipe).getSize();
