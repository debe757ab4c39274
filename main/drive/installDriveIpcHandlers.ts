/*
 * Answers the drive requests that the page in the main window sends over IPC.
 * `installDriveIpcHandlers` registers each entry of `handlers` behind the same sender check,
 * logging and error translation. The handlers check their payload and pass the work to the upload
 * queue, the working copies or the zip saver, which they reach through the state shared in
 * `driveBinding`. That state can change during any wait, so the upload paths compare the queue
 * again before they add files.
 */
import { app, dialog, ipcMain } from 'electron';
import type { UploadTarget } from '../../common/driveHostRecords';
import { isDiskFull } from '../../common/isDiskFull';
import { askOnce } from '../askOnce';
import { isFileAccessGranted } from '../grantedFiles';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { canUseChannel, fromMainWindow } from '../ipc/pageMessages';
import { redactForLog } from '../redactForLog';
import { getMainWindow } from '../startup/hostState';
import {
  bindDriveSession,
  boundSession,
  driveBinding,
  endDriveBinding,
  isStillBound,
  readyBinding,
  whenDriveSettled,
  zipSaver,
} from './driveBinding';
import { checkDrivePayload, type DriveChannel } from './drivePayloads';
import { collectUploadFiles } from './uploads/collectUploadFiles';
import { onCopyUploadCancelled } from './workingCopies/copyUploads';
import { discardCopy, editDriveFile, saveWorkingCopyAs, uploadNewVersion } from './workingCopies/workingCopyHandlers';

async function uploadPaths(paths: string[], target: UploadTarget): Promise<void> {
  const { queue } = readyBinding('write');
  const files = await collectUploadFiles(paths);
  // Collecting takes time, and the account may change meanwhile. The files would then go into a
  // queue that is no longer the current one.
  if (!isStillBound(queue)) throw new Error('The account changed.');
  if (files.length === 0) throw new Error(hostTranslator.__('drive_host_folder_empty'));
  queue.add(files, target);
}

async function pickAndUpload(payload: unknown): Promise<void> {
  const { queue } = readyBinding('write');
  const { folders, ...target } = checkDrivePayload('drive:pick', payload);
  const win = getMainWindow();
  if (!win) return;
  const chosen = await askOnce(payload, () =>
    dialog.showOpenDialog(win, { properties: [folders ? 'openDirectory' : 'openFile', 'multiSelections'] }),
  );
  if (!chosen || chosen.canceled || chosen.filePaths.length === 0) return;
  // `uploadPaths` fetches the queue afresh and so can't notice a change that happened while the
  // dialog was open. Without this check, files chosen under one account could be uploaded to
  // another.
  if (!isStillBound(queue)) throw new Error('The account changed.');
  await uploadPaths(chosen.filePaths, target);
}

async function uploadDropped(payload: unknown): Promise<void> {
  readyBinding('write');
  const { paths, ...target } = checkDrivePayload('drive:drop', payload);
  // Even a faulty page must not upload files that the user has not dropped or chosen.
  if (!paths.every(isFileAccessGranted)) throw new Error('Invalid file operation.');
  await uploadPaths(paths, target);
}

async function cancelUpload(payload: unknown): Promise<void> {
  const { id } = checkDrivePayload('drive:cancel', payload);
  const { queue, store } = driveBinding;
  const job = queue?.find(id);
  // An unknown id or a missing binding is no error: there is nothing left to cancel.
  if (!queue || !store || !job) return;
  await queue.cancel(id);
  // The row decides, because `cancel` can come too late or fail on the server, which leaves
  // another status. The store must also still be the current one after the wait.
  if (job.row.status === 'cancelled' && isStillBound(store)) await onCopyUploadCancelled(store, job);
}

async function retryUpload(payload: unknown): Promise<void> {
  const { id } = checkDrivePayload('drive:retry', payload);
  const job = driveBinding.queue?.find(id);
  // The job is looked up first because it decides which right is needed: 'edit' for a working
  // copy, 'write' for other uploads and for an unknown id.
  const { queue, store } = readyBinding(job?.copyId ? 'edit' : 'write');
  if (job?.row.status !== 'failed') return;
  // Marked before the retry, so that if the store fails, the upload stays failed and can be
  // retried again.
  if (job.copyId) await store.mark(job.copyId, 'uploading', null);
  queue.retry(id);
}

/**
 * Returns a message for the user. Errors of the operating system are replaced, because they contain paths and technical
 * terms.
 */
function reasonOf(error: unknown): string {
  if (isDiskFull(error)) return hostTranslator.__('drive_host_disk_full');
  // Node sets `syscall` on errors of file operations. A full disk usually sets it too, so that
  // test has to come first.
  if ((error as NodeJS.ErrnoException | null)?.syscall) return hostTranslator.__('drive_host_failed');
  return (error instanceof Error && error.message) || 'File operation failed.';
}

type Handler = (payload: unknown) => unknown;

/**
 * Delays the handler until no sign-in or sign-out is running, so that it never works with an incomplete `driveBinding`.
 */
const settled =
  (handler: Handler): Handler =>
  async (payload) => {
    await whenDriveSettled();
    return handler(payload);
  };

/**
 * The record type makes the compiler demand a handler for each channel that has a schema. Sign-in
 * and sign-out aren't wrapped in `settled`, since they are what it waits for.
 */
const handlers: Record<DriveChannel, Handler> = {
  'drive:session': (payload) => bindDriveSession(checkDrivePayload('drive:session', payload)),
  'drive:signout': (payload) => endDriveBinding(checkDrivePayload('drive:signout', payload).chosen),
  'drive:pick': settled(pickAndUpload),
  'drive:drop': settled(uploadDropped),
  'drive:cancel': settled(cancelUpload),
  'drive:retry': settled(retryUpload),
  'drive:edit': settled((payload) => editDriveFile(checkDrivePayload('drive:edit', payload))),
  'drive:version': settled((payload) => {
    readyBinding('edit');
    return uploadNewVersion(checkDrivePayload('drive:version', payload));
  }),
  'drive:discard': settled((payload) => discardCopy(checkDrivePayload('drive:discard', payload).id)),
  'drive:save-copy': settled((payload) => saveWorkingCopyAs(checkDrivePayload('drive:save-copy', payload).id)),
  'drive:zip-destination': settled((payload) => {
    boundSession();
    const { name } = checkDrivePayload('drive:zip-destination', payload);
    const win = getMainWindow();
    return win && zipSaver.choose(win, name);
  }),
  'drive:zip-save': settled((payload) => {
    boundSession();
    const { destinationId, url } = checkDrivePayload('drive:zip-save', payload);
    return zipSaver.save(destinationId, url);
  }),
  'drive:zip-cancel': (payload) => zipSaver.cancel(checkDrivePayload('drive:zip-cancel', payload).destinationId),
  'drive:zip-reveal': (payload) => zipSaver.reveal(checkDrivePayload('drive:zip-reveal', payload).destinationId),
};

export function installDriveIpcHandlers(): void {
  for (const [channel, handler] of Object.entries(handlers)) {
    ipcMain.handle(channel, async (event, payload) => {
      if (!canUseChannel(channel, fromMainWindow, event)) throw new Error('Drive is only available in the main app.');
      try {
        return await handler(payload);
      } catch (error) {
        hostLog.warn(`[Drive] ${channel}: ${redactForLog((error as Error | null)?.message ?? error)}`);
        // Electron passes only the message of an error to the page, so this text is all that the
        // page learns.
        throw new Error(reasonOf(error));
      }
    });
  }
  // `before-quit` would be too early: the quit guard can still cancel it, and the uploads would go
  // on with a closed store.
  app.on('will-quit', () => driveBinding.store?.close());
}
