import { getFileExtension } from '../foundation/utils/fileTypes';

const videoExtensions = ['mp4', 'mov', 'm4v', 'webm', 'ogv', 'mkv', 'avi'];

export function videoSourceUrl(
  type: string | null | undefined,
  name: string | null | undefined,
  address?: string | null,
  second?: string | null,
): string {
  const isVideo = type?.includes('video') || videoExtensions.includes(getFileExtension(name ?? '').toLowerCase());
  return isVideo ? address || second || '' : '';
}

type TileSize = readonly [kind: 'I' | 'A' | 'V' | 'T', width: number, height: number, wide: number, high: number];

/**
 * Returns the kind of an attachment and two preview sizes in pixels. The kinds are A for audio, V for video, T for
 * images and I for other files. The app uses only the kind.
 */
export function attachmentTileSize(
  type: string | null | undefined,
  _preview: string | null | undefined,
  isSmall: boolean,
  isInChat: boolean,
): TileSize {
  if (isSmall) return ['I', 346, isInChat ? 48 : 66, 260, isInChat ? 48 : 66];
  if (type?.includes('audio')) return ['A', 550, 125, 560, 100];
  if (type?.includes('video')) return ['V', 550, 300, 560, 358];
  if (type?.includes('image')) return ['T', 550, 300, 560, 357];
  return isInChat ? ['I', 550, 48, 560, 48] : ['I', 550, 66, 560, 66];
}
