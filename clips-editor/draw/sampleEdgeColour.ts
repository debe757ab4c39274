import { type ImageSource, naturalSize } from './naturalSize';

const WHITE = '#ffffff';

/** Returns the average colour at the image's edge. Erased areas are filled with it. */
export function sampleEdgeColour(image: ImageSource): string {
  try {
    const { width, height } = naturalSize(image);
    if (width < 1 || height < 1) return WHITE;
    const [middle, centre] = [Math.floor(width / 2), Math.floor(height / 2)];
    const [right, bottom] = [width - 1, height - 1];
    const places = [
      [0, 0],
      [right, 0],
      [0, bottom],
      [right, bottom],
      [middle, 0],
      [middle, bottom],
      [0, centre],
      [right, centre],
    ] as const;
    // Copies only the needed pixels to a small canvas, because reading the whole image would be slow.
    const canvas = document.createElement('canvas');
    canvas.width = places.length;
    canvas.height = 1;
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) return WHITE;
    context.imageSmoothingEnabled = false;
    for (const [at, [x, y]] of places.entries()) context.drawImage(image, x, y, 1, 1, at, 0, 1, 1);
    const { data } = context.getImageData(0, 0, places.length, 1);
    const mean = (channel: number) =>
      Math.round(places.reduce((sum, _, at) => sum + (data[at * 4 + channel] ?? 0), 0) / places.length);
    return `rgb(${mean(0)},${mean(1)},${mean(2)})`;
  } catch {
    return WHITE;
  }
}
