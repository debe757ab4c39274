/*
 * Derives the title of the drive from its state: the name of the folder that is tidied, searched
 * for duplicates or browsed, or else the fixed text of the view or list.
 */
import { translateFormat } from '../../foundation/text/translateFormat';
import type { DriveState } from '../state/driveState';
import { driveText } from '../text/driveText';

/**
 * An empty path or a nameless last crumb gives the text `my_drive`.
 */
export const folderName = ({ crumbs }: Pick<DriveState, 'crumbs'>): string =>
  crumbs.at(-1)?.name || driveText('my_drive');

export function driveTitle({ view, location, crumbs, tidy, duplicates }: DriveState): string {
  const nameOf = (folder: { name: string } | null) => folder?.name || driveText('my_drive');
  if (view === 'tidy') return translateFormat('drive_tidy_title', { name: nameOf(tidy.folder) });
  if (view === 'duplicates') return translateFormat('drive_duplicates_title', { name: nameOf(duplicates.scope) });
  if (view !== 'library') return driveText(view);
  return location.kind === 'folder' ? folderName({ crumbs }) : driveText(location.kind);
}
