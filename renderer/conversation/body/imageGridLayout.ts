import type { Attachment } from '../../server/chatAdapters/records';
import { isPortraitAttachment } from './attachmentShapes';

const MOST_TILES = 4;

export interface ImageGridLayout {
  shape: 'two' | 'portrait' | 'lead';
  /** Indexes of the images that the grid shows. */
  shown: number[];
  /** Number of images that don't fit into the grid. */
  extra: number;
}

/** Returns how the images are arranged in a grid. Null for fewer than two images. */
export function imageGridLayout(images: readonly Partial<Attachment>[]): ImageGridLayout | null {
  const [first] = images;
  if (!first || images.length < 2) return null;
  const shown = images.slice(0, MOST_TILES).map((_image, place) => place);
  const shape = images.length === 2 ? 'two' : isPortraitAttachment(first) ? 'portrait' : 'lead';
  return { shape, shown, extra: images.length - shown.length };
}
