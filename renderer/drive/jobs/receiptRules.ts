const FIRST_WAIT_MS = 1500;
const LONGEST_WAIT_MS = 15_000;
const POLLS_PER_STEP = 5;

/** Returns the milliseconds to wait before a poll. The wait doubles after every five polls, up to 15 seconds. */
export const driveBackoffMs = (attempt: number): number =>
  Math.min(FIRST_WAIT_MS * 2 ** Math.floor(attempt / POLLS_PER_STEP), LONGEST_WAIT_MS);

type DriveJobWorkingStatus = 'applying' | 'undoing';

/** Returns the status while the job is running, otherwise null. */
export const driveJobWorkingStatus = (status: string | null | undefined): DriveJobWorkingStatus | null =>
  status === 'applying' || status === 'undoing' ? status : null;

interface Undoable {
  status: string;
  undo_until?: string | null;
}

/**
 * True when the job's changes can be undone. Without a valid `undo_until`, the user can always try, and the server
 * decides.
 */
export function canUndoDriveReceipt(
  receipt: Undoable | null | undefined,
  changedCount: number,
  now = Date.now(),
): boolean {
  if (!receipt || changedCount <= 0 || !['done', 'failed'].includes(receipt.status)) return false;
  const until = Date.parse(receipt.undo_until ?? '');
  return Number.isNaN(until) || until > now;
}
