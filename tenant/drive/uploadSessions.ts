/*
 * Takes a file in numbered parts and adds it to a drive as a new file or a new version. A session
 * is opened after checks on name, size, role and quota; its parts are then written to their
 * positions in one blob, and composing hashes the blob and stores it. The role, quota and version
 * checks are made again when storing, because the drive can change while the parts arrive. The
 * session's status controls the order: parts are accepted only while it is `open`, and composing
 * ends in `completed` or `failed`.
 */
import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { Refusal, refuse } from '../http/refuse';
import { type Blob, makeBlob } from '../recorder/blobs';
import { kindOf } from './contents/fileKinds';
import { checkDriveRole, findFolder, findItem, isTrashed } from './driveAccess';
import { digestOfFile, rememberDigest } from './driveBytes';
import { driveSettings } from './driveConfig';
import { addItem, addVersion, checkName, checkQuota, childNamed, freeName } from './driveItems';
import type { DriveItem } from './driveRecords';

const MEGABYTE = 1_048_576;

interface UploadContext {
  drive_id: number;
  parent_id: number | null;
  /** Path that begins with the dropped folder, for example "Photos/2026/lake.jpg". For a single file, only its name. */
  rel_path?: string;
  /** True to add another file instead of a new version when the name already exists. */
  create_only?: boolean;
  /**
   * The file that gets the new version, when the purpose is `drive_version`.
   */
  item_id?: number;
  /**
   * The version that the client's copy is based on. If another one is the latest by now, the
   * upload is refused unless `force` is set.
   */
  base_version_id?: number;
  change_summary?: string;
  force?: boolean;
}

export interface UploadSession {
  token: string;
  owner: Person;
  purpose: 'drive' | 'drive_version';
  name: string;
  size: number;
  context: UploadContext;
  blob: Blob;
  partSize: number;
  /**
   * Numbers of the parts that have arrived whole, starting at 1. As a set, it counts a part that
   * was sent twice only once.
   */
  parts: Set<number>;
  status: 'open' | 'composing' | 'completed' | 'failed';
  error?: { code: string; message: string };
  result?: { drive_item_id: number; version_id: number; same_name: string | null };
}

export const uploadSessions = perCompany(() => new Map<string, UploadSession>());

/**
 * The last part may be shorter: 20 MB in parts of 8 MB makes 3. An empty file has 0 parts, so
 * every part number is refused for it.
 */
export const partsCount = ({ size, partSize }: UploadSession): number => Math.ceil(size / partSize);

/**
 * Returns the folder for an uploaded file. When the file comes from a dropped folder, creates the missing folders in
 * its path.
 */
function folderFor(company: Company, me: Person, { drive_id, parent_id, rel_path = '' }: UploadContext): DriveItem {
  let folder = findFolder(company, drive_id, parent_id, me);
  checkDriveRole(folder, me, 'editor');
  // The last piece is the file's own name and is dropped, so "Photos/2026/lake.jpg" walks through
  // "Photos" and "2026". An empty path leaves nothing to walk through.
  for (const name of rel_path.split('/').slice(0, -1)) {
    const known = childNamed(folder, checkName(name));
    if (known?.kind === 'file') refuse(409, 'name_taken', `“${name}” is a file here, and can’t hold others.`);
    folder = known ?? addItem(company, folder, 'folder', name, me);
  }
  return folder;
}

function findTarget(company: Company, me: Person, { item_id, base_version_id, force }: UploadContext): DriveItem {
  const item = findItem(company, item_id, me);
  checkDriveRole(item, me, 'editor');
  if (isTrashed(item)) refuse(409, 'trashed', `“${item.name}” is in the trash.`);
  const [latest] = item.versions;
  // Protects a version that the client hasn't seen: if the upload is based on version 7 and 8 is
  // the latest, it is refused. A file that has no version yet can't conflict.
  if (latest && latest.id !== base_version_id && !force) {
    refuse(409, 'version_conflict', `${latest.by.name} has uploaded another version of “${item.name}”.`);
  }
  return item;
}

export function openSession(
  company: Company,
  owner: Person,
  given: Pick<UploadSession, 'purpose' | 'name' | 'size' | 'context'>,
): UploadSession {
  const { purpose, name, size, context } = given;
  checkName(name);
  if (size > driveSettings.max_upload_mb * MEGABYTE) {
    refuse(413, 'file_too_large', 'This file exceeds your organization’s upload limit.');
  }
  // For a new version this is the file itself, not a folder. For a dropped folder it is the place
  // where it was dropped, because the folders in its path are created only when the file is
  // stored.
  const folder =
    purpose === 'drive_version'
      ? findTarget(company, owner, context)
      : findFolder(company, context.drive_id, context.parent_id, owner);
  checkDriveRole(folder, owner, 'editor');
  checkQuota(folder.drive, size);
  // Files above 1024 MB use parts of 32 MB, others 8 MB. A file of exactly 1024 MB has 128 parts,
  // and one of 2048 MB has 64.
  const session: UploadSession = {
    ...given,
    token: randomUUID(),
    owner,
    blob: makeBlob(company, name, kindOf(name).type),
    partSize: (size > 1024 * MEGABYTE ? 32 : 8) * MEGABYTE,
    parts: new Set(),
    status: 'open',
  };
  uploadSessions(company).set(session.token, session);
  return session;
}

/** Writes a part of an upload to its position in the file. An incomplete part must be sent again. */
export async function receivePart(session: UploadSession, number: number, request: IncomingMessage): Promise<void> {
  const { partSize, size, blob } = session;
  if (session.status !== 'open') refuse(409, 'session_closed', 'This upload takes no more parts.');
  // Written as a negated range so that NaN, for which every comparison is false, is refused as
  // well.
  if (!(number >= 1 && number <= partsCount(session))) refuse(422, 'invalid_part', 'This upload has no such part.');
  // For part 3 of a 20 MB file with 8 MB parts, the start is at 16 MB and the expected length is
  // the remaining 4 MB.
  const start = (number - 1) * partSize;
  const expected = Math.min(partSize, size - start);
  if (Number(request.headers['content-length']) !== expected)
    refuse(422, 'invalid_part', 'This part has another size.');
  // A part that is sent again doesn't count until it is whole, because a broken second attempt may
  // have overwritten the first.
  session.parts.delete(number);
  // Creates the file if it is missing, without emptying it. The `r+` flag below needs an existing
  // file, and `w` would erase the parts that are already there.
  const file = await open(blob.path, 'a');
  await file.close();
  const target = createWriteStream(blob.path, { flags: 'r+', start, highWaterMark: MEGABYTE });
  try {
    await pipeline(request, target);
  } catch {
    refuse(400, 'part_incomplete', 'This part has not come whole.');
  }
  if (target.bytesWritten !== expected) refuse(400, 'part_incomplete', 'This part has not come whole.');
  session.parts.add(number);
}

/** Adds the uploaded file to the drive, as a new file or a new version. */
function store(company: Company, session: UploadSession, digest: string): UploadSession['result'] {
  const { owner, context, name, size, blob } = session;
  const add = (item: DriveItem, sameName: string | null) => {
    const version = addVersion(company, item, owner, { size, blob, summary: context.change_summary || null });
    rememberDigest(version, digest);
    return { drive_item_id: item.id, version_id: version.id, same_name: sameName };
  };
  // With only one version retained, the upload takes the place of the old content, and the client
  // is told so.
  const keepOne = driveSettings.version_retention_count === 1 ? 'replaced' : 'version';
  if (session.purpose === 'drive_version') {
    // Looked up again instead of being kept in the session, so that a version uploaded in the
    // meantime still causes a conflict.
    const item = findTarget(company, owner, context);
    checkQuota(item.drive, size);
    return add(item, keepOne);
  }
  const folder = folderFor(company, owner, context);
  checkQuota(folder.drive, size);
  const same = childNamed(folder, name);
  // A folder with the same name, or `create_only`, leads to a separate file under a free name
  // below. `same_name` is then `none`, while null means that the name was not in use.
  if (same?.kind === 'file' && !context.create_only) {
    checkDriveRole(same, owner, 'editor');
    return add(same, keepOne);
  }
  return add(addItem(company, folder, 'file', freeName(folder, name), owner), same ? 'none' : null);
}

/** Reads the complete file to compute its hash, then adds it to the drive. */
export async function compose(company: Company, session: UploadSession): Promise<void> {
  // Set before the first `await`, so that no further parts are accepted and `expireUploadSessions`
  // leaves the blob alone while it is being read.
  session.status = 'composing';
  try {
    const digest = await digestOfFile(session.blob.path);
    session.blob.hasArrived = true;
    session.result = store(company, session, digest);
    session.status = 'completed';
  } catch (failure) {
    // A refusal keeps its code and message for the client. Other failures get a general message,
    // and their details go only to the console. Either way the failure is kept in the session
    // instead of being thrown.
    const { code, message } = failure instanceof Refusal ? failure : { code: 'failed', message: 'The copy failed.' };
    if (!(failure instanceof Refusal)) console.error('mock server: an upload failed', failure);
    session.error = { code, message };
    session.status = 'failed';
  }
}

export async function deleteUploadSession(company: Company, session: UploadSession): Promise<void> {
  uploadSessions(company).delete(session.token);
  // After completion the blob belongs to a version in the drive, so only the session is forgotten.
  if (session.status !== 'completed') await rm(session.blob.path, { force: true });
}

/**
 * Deletes unfinished uploads. Tests use this to simulate uploads that have expired while the client's computer was
 * asleep.
 */
export async function expireUploadSessions(company: Company): Promise<void> {
  for (const session of uploadSessions(company).values()) {
    if (session.status !== 'composing') await deleteUploadSession(company, session);
  }
}
