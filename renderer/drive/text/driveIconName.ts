import type { DriveItem } from '../state/driveState';

/** The first that fits decides. Presentations of today's kind call themselves documents too, and look like them. */
const kinds: ReadonlyArray<readonly [fits: RegExp, name: string]> = [
  [/pdf/, 'file-pdf'],
  [/^image\//, 'file-image'],
  [/^video\//, 'file-video'],
  [/^audio\//, 'file-audio'],
  [/spreadsheet|excel|csv/, 'file-excel'],
  [/word|document/, 'file-word'],
];

/** The name of an item's icon, for `DriveIcon`. */
export function driveIconName({ kind, content_type }: Pick<DriveItem, 'kind' | 'content_type'>): string {
  if (kind === 'folder') return 'folder';
  return kinds.find(([fits]) => fits.test(content_type ?? ''))?.[1] ?? 'file-lines';
}
