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

/** Returns why a file was not moved to the trash. Prefers the server's message to the app's own text. */
export function duplicateSkipText({ reason, message }: { reason: string; message: string | null }): string {
  return message || driveText(`dup_skip_${duplicateSkipReasons.includes(reason) ? reason : 'failed'}`);
}

const duplicateLockHints = { keep: 'dup_keep_locked', last: 'dup_last_locked', sending: 'dup_row_trashing' } as const;

/** Returns the reason why a copy can't be ticked. Undefined when it can. */
export const duplicateLockHint = (locked: DuplicateReviewRow['locked']): string | undefined =>
  locked ? driveText(duplicateLockHints[locked]) : undefined;

/** Returns a warning about what other people lose when the copy is moved to the trash. */
export function duplicateShareWarning({ links, shares }: Pick<DuplicateReviewRow, 'links' | 'shares'>): string {
  const losses = [
    ...(links > 0 ? [driveCountText('dup_warn_links', links)] : []),
    ...(shares > 0 ? [driveCountText('dup_warn_shares', shares)] : []),
  ];
  return losses.join(' ') || driveText('dup_warn_shared');
}
