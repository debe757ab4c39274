import { driveCountText } from '../../text/driveCountText';
import { driveText } from '../../text/driveText';
import type { TidyReviewLeftRow } from '../tidyReview';

/** Reasons why a file wasn't moved. Each has its own text. For other reasons, a general text is shown. */
const tidySkipReasons = [
  'name_taken',
  'folder_name_taken',
  'moved_since',
  'trashed',
  'gone',
  'no_permission',
  'access_not_confirmed',
  'failed',
];

export const tidySkipText = (reason: string): string =>
  driveText(`tidy_skip_${tidySkipReasons.includes(reason) ? reason : 'failed'}`);

/**
 * Reasons why the server proposes no folder for a file. Each has its own text. For other reasons, a general text is
 * shown.
 */
const tidyLeftReasons = ['no_clear_home', 'still_reading', 'unreadable', 'dismissed'];

export function tidyLeftText({ why, byPerson }: TidyReviewLeftRow): string {
  if (byPerson) return driveText('tidy_why_yours');
  return driveText(`tidy_why_${why && tidyLeftReasons.includes(why) ? why : 'other'}`);
}

export const tidyCountText = (name: string, count: number): string => driveCountText(`tidy_${name}`, count);

/** Returns the name of a folder, or "New folder" while its name field is empty. */
export const tidyFolderText = (name: string): string => name.trim() || driveText('tidy_new_folder');
