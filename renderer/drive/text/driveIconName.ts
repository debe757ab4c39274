import type { DriveItem } from '../state/driveState';

/**
 * The first match wins. The types of all modern Office files contain "document", so presentations get the Word icon
 * too.
 */
const kinds: ReadonlyArray<readonly [fits: RegExp, name: string]> = [
  [/pdf/, 'file-pdf'],
  [/^image\//, 'file-image'],
  [/^video\//, 'file-video'],
  [/^audio\//, 'file-audio'],
  [/spreadsheet|excel|csv/, 'file-excel'],
  [/word|document/, 'file-word'],
];

/** Returns an icon name for `DriveIcon`. */
export function driveIconName({ kind, content_type }: Pick<DriveItem, 'kind' | 'content_type'>): string {
  if (kind === 'folder') return 'folder';
  return kinds.find(([fits]) => fits.test(content_type ?? ''))?.[1] ?? 'file-lines';
}
