export type Picture = HTMLImageElement | HTMLVideoElement | HTMLCanvasElement | ImageBitmap;

export function naturalSize(image: Picture): { width: number; height: number } {
  if (image instanceof HTMLImageElement) return { width: image.naturalWidth, height: image.naturalHeight };
  if (image instanceof HTMLVideoElement) return { width: image.videoWidth, height: image.videoHeight };
  return image;
}
