import type { Box } from '../model/annotation';

export function cropCanvas(canvas: HTMLCanvasElement, { x, y, width, height }: Box): HTMLCanvasElement {
  const part = document.createElement('canvas');
  part.width = width;
  part.height = height;
  part.getContext('2d')?.drawImage(canvas, x, y, width, height, 0, 0, width, height);
  return part;
}

/** Encodes in the background, so that a large image doesn't block the page. */
export function canvasToDataUrl(canvas: HTMLCanvasElement, format: 'png' | 'jpeg' = 'png'): Promise<string> {
  return new Promise((resolve, reject) => {
    canvas.toBlob(
      (blob) => {
        if (!blob) return reject(new Error('The picture could not be encoded'));
        const reader = new FileReader();
        reader.onload = () => resolve(String(reader.result));
        reader.onerror = () => reject(reader.error);
        reader.readAsDataURL(blob);
      },
      `image/${format}`,
      JPEG_QUALITY,
    );
  });
}

/** From 0 to 1. With a lower quality, the fine lines of screenshots would be blurred. */
const JPEG_QUALITY = 0.92;
