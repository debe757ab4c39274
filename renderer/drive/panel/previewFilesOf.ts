/*
 * Decides between which files a preview can step, depending on the open view. The two review views
 * turn the rows of their review into items with `asFile`, while all other cases filter the loaded
 * page with `canPreview`.
 */
import { buildDuplicatesReview } from '../duplicates/duplicatesReview';
import { isScanBlocked } from '../state/driveRules';
import { selectDrivePage, selectTidyFolderNames } from '../state/driveSelectors';
import type { DriveItem, DriveState } from '../state/driveState';
import { buildTidyReview } from '../tidy/tidyReview';

/**
 * Only an explicit false in `can_preview` rules a file out, so a file without this field still
 * counts.
 */
export const canPreview = (item: DriveItem): boolean =>
  item.kind === 'file' && !item.deleted_at && item.can_preview !== false && !isScanBlocked(item);

const asFile = (driveId: string, { id, name }: Pick<DriveItem, 'id' | 'name'>): DriveItem => ({
  id,
  drive_id: driveId,
  name,
  kind: 'file',
});

/** Returns the files between which the user can switch in a preview, in the order of the list. */
export function previewFilesOf(drive: DriveState): DriveItem[] {
  const { view, tidy, duplicates, detail } = drive;
  if (view === 'tidy' && tidy.mode === 'review' && tidy.folder) {
    const { driveId } = tidy.folder;
    const { groups, left } = buildTidyReview(tidy, selectTidyFolderNames(drive));
    return [...groups.flatMap(({ rows }) => rows), ...left].map((row) => asFile(driveId, row));
  }
  if (view === 'duplicates' && duplicates.mode === 'review' && duplicates.scope) {
    const { driveId } = duplicates.scope;
    const groups = buildDuplicatesReview(duplicates).sections.flatMap((section) => section.groups);
    // Only the group with the open file is used, so stepping stays within that group. With no file
    // open, the result is empty.
    const group = groups.find(({ rows }) => rows.some(({ id }) => id === detail?.id));
    return group?.rows.map((row) => asFile(driveId, row)) ?? [];
  }
  return selectDrivePage(drive)?.items.filter(canPreview) ?? [];
}
