import { rm } from 'node:fs/promises';
import { NativeDriveError } from '../client/NativeDriveError';
import type { UploadJob } from '../uploads/UploadJob';
import type { WorkingCopyStore } from './WorkingCopyStore';

/** Called after each successful upload. If a working copy was uploaded, updates its state. */

export async function onCopyUploaded(store: WorkingCopyStore, job: UploadJob): Promise<void> {
  const { copyId, purpose, uploadedHash = '', session, file } = job;
  if (!copyId) return;
  const version = session?.result?.version_id;
  if (purpose === 'drive_version') await store.finish(copyId, uploadedHash, version == null ? null : String(version));
  // The changes were uploaded as a new file. The original file on the drive doesn't have them, so the copy still counts
  // as changed.
  else await store.mark(copyId, 'ready', null);
  await rm(file.path, { force: true });
}

export async function onCopyUploadFailed(store: WorkingCopyStore, job: UploadJob, error: unknown): Promise<void> {
  if (!job.copyId) return;
  const isConflict = error instanceof NativeDriveError && ['conflict', 'version_conflict'].includes(error.code);
  await store.mark(job.copyId, isConflict ? 'conflict' : 'failed', job.row.error);
}

export async function onCopyUploadCancelled(store: WorkingCopyStore, job: UploadJob): Promise<void> {
  if (!job.copyId) return;
  await rm(job.file.path, { force: true });
  await store.mark(job.copyId, 'ready', null);
}
