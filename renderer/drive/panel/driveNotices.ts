import { canUndoDuplicates } from '../duplicates/duplicatesReview';
import { driveJobWorkingStatus } from '../jobs/receiptRules';
import type { DriveState } from '../state/driveState';
import { canUndoTidy } from '../tidy/tidyReview';

/** A notice with the progress or the result of the last tidy-up or removal of duplicates. */
export interface ReceiptNotice {
  status: 'applying' | 'undoing' | 'failed' | 'done';
  files: number;
  /** Number of folders into which files were moved. Only set after tidying up. */
  folders?: number;
  done: number;
  total: number;
  skipped: number;
  canUndo: boolean;
  busy: boolean;
  online: boolean;
  onUndo: () => void;
  onShowSkipped: () => void;
  onDismiss: () => void;
}

type NoticeActions = Pick<ReceiptNotice, 'online' | 'onUndo' | 'onShowSkipped' | 'onDismiss'>;

interface Receipt {
  status: string;
  progress?: { done: number; total: number } | null;
  skipped: unknown[];
}

/**
 * Returns the notice about files that were tidied up or removed as duplicates. Null when the work is finished and can't
 * be undone any more.
 */
function noticeOf(
  receipt: Receipt,
  undoing: boolean,
  counts: Pick<ReceiptNotice, 'files' | 'folders' | 'canUndo' | 'busy'>,
  actions: NoticeActions,
): ReceiptNotice | null {
  const working = undoing ? 'undoing' : driveJobWorkingStatus(receipt.status);
  if (!working && !counts.canUndo) return null;
  return {
    status: working ?? (receipt.status === 'failed' ? 'failed' : 'done'),
    done: receipt.progress?.done ?? 0,
    total: receipt.progress?.total ?? 0,
    skipped: receipt.skipped.length,
    ...counts,
    ...actions,
  };
}

export function tidyNoticeOf({ tidy }: Pick<DriveState, 'tidy'>, actions: NoticeActions): ReceiptNotice | null {
  const { receipt, undoing, applying } = tidy;
  if (!receipt) return null;
  const counts = {
    files: receipt.moved.length,
    folders: new Set(receipt.moved.map(({ to_parent_id }) => to_parent_id ?? '')).size,
    canUndo: canUndoTidy(receipt),
    busy: undoing || applying,
  };
  return noticeOf(receipt, undoing, counts, actions);
}

export function duplicatesNoticeOf(
  { duplicates }: Pick<DriveState, 'duplicates'>,
  actions: NoticeActions,
): ReceiptNotice | null {
  const { receipt, undoing, trashing } = duplicates;
  if (!receipt) return null;
  const counts = { files: receipt.trashed.length, canUndo: canUndoDuplicates(receipt), busy: undoing || trashing };
  return noticeOf(receipt, undoing, counts, actions);
}
