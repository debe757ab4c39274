/**
 * Drawable sources, whose pixel size `naturalSize` takes from the intrinsic fields of images and
 * videos, because their `width` can be a layout size.
 */
export type ImageSource = HTMLImageElement | HTMLVideoElement | HTMLCanvasElement | ImageBitmap;

export function naturalSize(image: ImageSource): { width: number; height: number } {
  if (image instanceof HTMLImageElement) return { width: image.naturalWidth, height: image.naturalHeight };
  if (image instanceof HTMLVideoElement) return { width: image.videoWidth, height: image.videoHeight };
  return image;
}
