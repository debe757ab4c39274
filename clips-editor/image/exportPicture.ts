import type { Box } from '../model/annotation';

/** A part of a canvas, as a canvas of its own. */
export function cutOut(canvas: HTMLCanvasElement, { x, y, width, height }: Box): HTMLCanvasElement {
  const part = document.createElement('canvas');
  part.width = width;
  part.height = height;
  part.getContext('2d')?.drawImage(canvas, x, y, width, height, 0, 0, width, height);
  return part;
}

/** The page goes on while the picture is encoded. */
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

/** Screens have fine lines, which more compression would blur. */
const JPEG_QUALITY = 0.92;
