import { driveCountText } from '../../text/driveCountText';
import { driveText } from '../../text/driveText';
import type { DuplicateReviewRow } from '../duplicatesReview';

const duplicateSkipReasons: readonly string[] = [
  'changed_since',
  'would_empty_group',
  'shared_not_confirmed',
  'already_trashed',
  'gone',
  'no_permission',
  'failed',
];

/** Why a file was left alone: in the server's words, if it has any. */
export function duplicateSkipText({ reason, message }: { reason: string; message: string | null }): string {
  return message || driveText(`dup_skip_${duplicateSkipReasons.includes(reason) ? reason : 'failed'}`);
}

const duplicateLockHints = { keep: 'dup_keep_locked', last: 'dup_last_locked', sending: 'dup_row_trashing' } as const;

/** Why a copy can't be ticked. */
export const duplicateLockHint = (locked: DuplicateReviewRow['locked']): string | undefined =>
  locked ? driveText(duplicateLockHints[locked]) : undefined;

/** What others lose with a copy that goes to the trash. */
export function duplicateShareWarning({ links, shares }: Pick<DuplicateReviewRow, 'links' | 'shares'>): string {
  const losses = [
    ...(links > 0 ? [driveCountText('dup_warn_links', links)] : []),
    ...(shares > 0 ? [driveCountText('dup_warn_shares', shares)] : []),
  ];
  return losses.join(' ') || driveText('dup_warn_shared');
}
