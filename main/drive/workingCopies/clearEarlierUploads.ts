/*
 * Clears the way for a new upload or for discarding a working copy: both callers wait for this
 * first, and an error here stops them before they stage or delete anything.
 */
import { rm } from 'node:fs/promises';
import { hostTranslator } from '../../hostTranslator';
import { isStillBound } from '../driveBinding';
import type { UploadQueue } from '../uploads/UploadQueue';
import type { WorkingCopyStore } from './WorkingCopyStore';

function checkBinding(store: WorkingCopyStore, queue: UploadQueue): void {
  if (!isStillBound(store) || !isStillBound(queue)) throw new Error('The account changed.');
}

/** Deletes the remains of failed and cancelled uploads of a working copy, on this computer and on the server. */
export async function clearEarlierUploads(store: WorkingCopyStore, queue: UploadQueue, copyId: string): Promise<void> {
  const left = queue.ofCopy(copyId).filter(({ row }) => row.status === 'failed' || row.status === 'cancelled');
  for (const { row, file } of left) {
    const isCancelled = await queue.cancel(row.id);
    // The account can change during the wait for the queue, so the binding is checked before a
    // file is deleted.
    checkBinding(store, queue);
    if (!isCancelled) throw new Error(row.error ?? hostTranslator.__('drive_host_copy_cancel_failed'));
    await rm(file.path, { force: true });
  }
  // Also covers an empty list and a change during the last deletion.
  checkBinding(store, queue);
}
