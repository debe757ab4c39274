/*
 * Handles the user's actions on working copies: opening a drive file locally, uploading the edited
 * copy, discarding it and saving it elsewhere. The store and the queue come from the current
 * binding, which can change during a wait, so opening and uploading check it again before they go
 * on. An upload sends a staged copy from the store, not the file that the user is editing. The
 * shared `opening` and `preparing` keep repeated requests for the same file from overlapping.
 */
import { createReadStream } from 'node:fs';
import { rm, writeFile } from 'node:fs/promises';
import { dialog, shell } from 'electron';
import { isEditableName } from '../../../common/editableFiles';
import { replaceFile } from '../../../common/host/replaceFile';
import { askOnce } from '../../askOnce';
import { fileTypeFilter } from '../../downloads/fileTypeFilter';
import { markAsDownloaded } from '../../downloads/markAsDownloaded';
import { hostTranslator } from '../../hostTranslator';
import { getMainWindow } from '../../startup/hostState';
import { driveItemActionPath, driveItemPath } from '../client/drivePaths';
import { downloadResponseSchema, itemResponseSchema, parseDriveAnswer } from '../client/driveResponses';
import { nativeDriveRequest } from '../client/nativeDriveClient';
import { driveBinding, isStillBound, readyBinding } from '../driveBinding';
import type { DrivePayload } from '../drivePayloads';
import { isUnfinishedUpload, type UploadQueue } from '../uploads/UploadQueue';
import { clearEarlierUploads } from './clearEarlierUploads';
import type { StagedFile, WorkingCopyStore } from './WorkingCopyStore';

/**
 * Files that are being opened. After a double click, the second request waits for the first instead of opening the file
 * again.
 */
const opening = new Map<string, Promise<string | null>>();

/**
 * Opens a drive file in the program for its type. Returns a message for the user, for example that the drive has a
 * newer version. Null when there is no message.
 */
export function editDriveFile({ driveId, itemId }: DrivePayload<'drive:edit'>): Promise<string | null> {
  const { session } = readyBinding('edit');
  // Origin and account are part of the key, so equal IDs under another account don't share a
  // request. JSON keeps the four values apart whatever characters they contain.
  const key = JSON.stringify([session.origin, session.accountId, driveId, itemId]);
  const earlier = opening.get(key);
  if (earlier) return earlier;
  // The entry is removed after a failure too, so that the next attempt starts anew. The callback
  // runs asynchronously and thus not before the entry is set below.
  const edit = openWorkingCopy(driveId, itemId).finally(() => opening.delete(key));
  opening.set(key, edit);
  return edit;
}

async function openWorkingCopy(driveId: string, itemId: string): Promise<string | null> {
  const { session, store } = readyBinding('edit');
  const { item } = parseDriveAnswer(
    itemResponseSchema,
    await nativeDriveRequest(session, driveItemPath(driveId, itemId), 'GET'),
  );
  const mayEdit = item.role === 'editor' || item.role === 'manager';
  if (!mayEdit || item.kind !== 'file' || !item.current_version_id || !isEditableName(item.name))
    throw new Error(hostTranslator.__('drive_host_not_editable'));
  const { url, version_id, byte_size } = parseDriveAnswer(
    downloadResponseSchema,
    await nativeDriveRequest(session, driveItemActionPath(driveId, itemId, 'download'), 'GET'),
  );
  // Without this check, the file would be downloaded into the store of an account that is no
  // longer bound.
  if (!isStillBound(store)) throw new Error('The account changed. Please try again.');
  const version = { driveId, itemId, name: item.name, versionId: version_id, url, size: byte_size };
  const copy = await store.create(version, session.maxBytes);
  // The download can take long, so the binding is checked once more before the file is opened.
  if (!isStillBound(store)) throw new Error('The account changed.');
  // `create` marks an outdated copy that is in use as a conflict and still returns it. The file is
  // opened all the same, and the user gets the message.
  const notice = copy.status === 'conflict' ? copy.error : null;
  // `openPath` doesn't reject on failure but resolves with an error text.
  if (await shell.openPath(copy.filePath)) throw new Error(hostTranslator.__('drive_host_no_program'));
  return notice;
}

function checkNoUpload(queue: UploadQueue, copyId: string, problem: string): void {
  if (queue.ofCopy(copyId).some(({ row }) => isUnfinishedUpload(row))) throw new Error(problem);
}

/** IDs of working copies whose upload is being prepared. Meanwhile, a second upload of the same copy is rejected. */
const preparing = new Set<string>();

/** Uploads the working copy of a drive file. The user can keep editing the copy during the upload. */
export async function uploadNewVersion(payload: DrivePayload<'drive:version'>): Promise<void> {
  const { queue, store } = readyBinding('edit');
  const copy = store.get(payload.id);
  const problem = hostTranslator.__('drive_host_copy_uploading');
  checkNoUpload(queue, copy.id, problem);
  if (preparing.has(copy.id)) throw new Error(problem);
  // There is no `await` between the checks above and this line, so two requests can't both pass
  // them.
  preparing.add(copy.id);
  try {
    await clearEarlierUploads(store, queue, copy.id);
    const staged = await store.stage(copy);
    // Read again after the waits. Without a session the limit is 0 bytes, so a staged file of any
    // size is refused. A file of exactly `maxBytes` is accepted.
    const { maxBytes } = driveBinding.session ?? { maxBytes: 0 };
    if (!isStillBound(store) || staged.size === 0 || staged.size > maxBytes) {
      await rm(staged.path, { force: true });
      throw new Error(hostTranslator.__('drive_host_copy_not_sent'));
    }
    copy.note = payload.note;
    // Set before queueing: while a copy is uploading, `create` returns it instead of replacing it
    // with a newer version.
    await store.mark(copy.id, 'uploading', null);
    queueCopy(queue, store, payload, staged);
  } finally {
    // Needed after an error too, otherwise the copy could be neither uploaded nor discarded until
    // the app restarts.
    preparing.delete(copy.id);
  }
}

/**
 * With `saveAs`, the copy becomes a new file at the chosen place. Otherwise it becomes a new
 * version based on `baseVersionId`. The purpose also decides what happens afterwards: only
 * `drive_version` makes `onCopyUploaded` call `finish`, which compares the file with
 * `uploadedHash` to find edits made during the upload.
 */
function queueCopy(
  queue: UploadQueue,
  store: WorkingCopyStore,
  { id, note, force, saveAs }: DrivePayload<'drive:version'>,
  { path, size, mtimeMs, hash }: StagedFile,
): void {
  const { driveId, itemId, baseVersionId, name: copyName } = store.get(id);
  const name = saveAs?.name ?? copyName;
  const version = {
    item_id: itemId,
    base_version_id: baseVersionId,
    change_summary: note,
    force: String(force),
  };
  queue.add([{ path, name, relativePath: name, size, mtimeMs }], saveAs ?? { driveId, parentId: null }, {
    copyId: id,
    uploadedHash: hash,
    purpose: saveAs ? 'drive' : 'drive_version',
    context: saveAs ? { create_only: 'true' } : version,
  });
}

export async function discardCopy(id: string): Promise<void> {
  const { queue, store } = driveBinding;
  if (!queue || !store) return;
  const problem = hostTranslator.__('drive_host_copy_discard_later');
  checkNoUpload(queue, id, problem);
  if (preparing.has(id)) throw new Error(problem);
  // Comes first, so that the working copy is kept if an earlier upload can't be cancelled.
  await clearEarlierUploads(store, queue, id);
  await store.discard(id);
}

export async function saveWorkingCopyAs(id: string): Promise<void> {
  const { store } = driveBinding;
  if (!store) return;
  const copy = store.get(id);
  const win = getMainWindow();
  if (!win) return;
  const chosen = await askOnce(id, () =>
    dialog.showSaveDialog(win, {
      defaultPath: copy.name,
      filters: fileTypeFilter(copy.name),
      properties: ['createDirectory', 'showOverwriteConfirmation'],
    }),
  );
  if (!chosen || chosen.canceled || !chosen.filePath) return;
  await replaceFile(chosen.filePath, async (temporary) => {
    // `flush` forces the data to disk before the temporary file is closed.
    await writeFile(temporary, createReadStream(copy.filePath), { flush: true });
    await markAsDownloaded(temporary);
  });
}
