const FIRST_WAIT_MS = 1500;
const LONGEST_WAIT_MS = 15_000;
const POLLS_PER_STEP = 5;

/** How long to wait before a poll, by how many there were. */
export const driveBackoffMs = (attempt: number): number =>
  Math.min(FIRST_WAIT_MS * 2 ** Math.floor(attempt / POLLS_PER_STEP), LONGEST_WAIT_MS);

type DriveJobWorkingStatus = 'applying' | 'undoing';

/** The status of a job that still runs; null of one that has ended. */
export const driveJobWorkingStatus = (status: string | null | undefined): DriveJobWorkingStatus | null =>
  status === 'applying' || status === 'undoing' ? status : null;

interface Undoable {
  status: string;
  undo_until?: string | null;
}

/** Whether what a job did can be taken back. A time that can't be read is no limit: the server then decides. */
export function canUndoDriveReceipt(
  receipt: Undoable | null | undefined,
  changedCount: number,
  now = Date.now(),
): boolean {
  if (!receipt || changedCount <= 0 || !['done', 'failed'].includes(receipt.status)) return false;
  const until = Date.parse(receipt.undo_until ?? '');
  return Number.isNaN(until) || until > now;
}
