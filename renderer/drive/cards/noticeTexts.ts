/*
 * Turns the status and counts of a notice into the sentence the user reads, with one function per
 * drive tool. Both choose by status first, and use `done` and `total` only while the tool is
 * applying its changes.
 */
import { translateFormat } from '../../foundation/text/translateFormat';
import type { ReceiptNotice } from '../panel/driveNotices';
import { driveCountText } from '../text/driveCountText';
import { driveText } from '../text/driveText';

/** For example "Moved 5 files into 2 folders." */
export function movedText(files: number, folders: number): string {
  if (files === 0) return driveText('tidy_done_none');
  // One file can only go into one folder, so `folders` isn't checked when `files` is 1. For
  // example, 5 files and 1 folder give 'many_one', and 5 files and 2 folders give 'many_many'.
  const key = files === 1 ? 'one_one' : folders === 1 ? 'many_one' : 'many_many';
  return translateFormat(`drive_tidy_done_${key}`, { files, folders });
}

export function tidyNoticeText({ status, files, folders = 0, done, total }: ReceiptNotice): string {
  switch (status) {
    case 'undoing':
      return driveText('tidy_undoing');
    case 'applying':
      // As long as the total is 0, a text without numbers is shown rather than "0 of 0".
      return total > 0 ? translateFormat('drive_tidy_moving_progress', { done, total }) : driveText('tidy_moving');
    case 'failed':
      return driveText('tidy_failed_notice');
    case 'done':
      return movedText(files, folders);
  }
}

export function duplicatesNoticeText({ status, files, done, total }: ReceiptNotice): string {
  switch (status) {
    case 'undoing':
      return driveText('dup_undoing');
    case 'applying':
      return total > 0 ? translateFormat('drive_dup_trashing_progress', { done, total }) : driveText('dup_trashing');
    case 'failed':
      return driveText('dup_failed_notice');
    case 'done':
      return files > 0 ? driveCountText('dup_done', files) : driveText('dup_done_none');
  }
}
