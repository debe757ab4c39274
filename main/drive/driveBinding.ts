import { isDeepStrictEqual } from 'node:util';
import { app } from 'electron';
import type { DriveSession, DriveSnapshot, TransferRow } from '../../common/driveHostRecords';
import { hostTranslator } from '../hostTranslator';
import { confirmLoss, type LossQuestion } from '../mainWindow/askBeforeQuit';
import { getMainWindow } from '../startup/hostState';
import { normalizeDriveOrigin } from './client/driveOrigin';
import { NativeDriveError } from './client/NativeDriveError';
import { UploadQueue } from './uploads/UploadQueue';
import { onCopyUploaded, onCopyUploadFailed } from './workingCopies/copyUploads';
import { WorkingCopyStore } from './workingCopies/WorkingCopyStore';
import { ZipSaver } from './ZipSaver';

interface DriveBinding {
  session: DriveSession | null;
  queue: UploadQueue | null;
  store: WorkingCopyStore | null;
}

/**
 * The account whose files the host transfers. It must be changed only inside `afterEarlier`, so that a sign-in and a
 * sign-out can't overlap.
 */
export const driveBinding: DriveBinding = { session: null, queue: null, store: null };

/** The last sign-in or sign-out. The next one waits for it. */
let chain: Promise<unknown> = Promise.resolve();

const SNAPSHOT_MS = 100;
/**
 * Number of uploads that the page can update in a millisecond. With thousands of uploads, the host sends reports less
 * often, so that the page can keep up.
 */
const ROWS_PER_MS = 20;
let isSnapshotDue = false;

/**
 * Sends a message to the main page. A page that is still loading misses the message, but requests the whole state when
 * it has loaded.
 */
function sendToPage(channel: string, ...values: unknown[]): void {
  const win = getMainWindow();
  if (win && !win.isDestroyed()) win.webContents.send(channel, ...values);
}

export const zipSaver = new ZipSaver((id, percent) => sendToPage('drive:zip-progress', { id, percent }));

/** The state of each upload as it was last sent to the page, keyed by the upload's ID. */
const sentRows = new Map<string, TransferRow>();

/** Returns only the uploads that have changed since the last report, because there may be thousands. */
function changedTransfers(rows: TransferRow[]): TransferRow[] {
  const changed = rows.filter((row) => !isDeepStrictEqual(sentRows.get(row.id), row));
  for (const row of changed) sentRows.set(row.id, row);
  return changed;
}

function driveSnapshot(): DriveSnapshot {
  const { session, queue, store } = driveBinding;
  return {
    ...(session && { accountId: session.accountId, origin: session.origin }),
    transfers: queue?.snapshot() ?? [],
    copies: store?.snapshot() ?? [],
  };
}

function scheduleSnapshot(): void {
  if (isSnapshotDue) return;
  isSnapshotDue = true;
  const send = () => {
    isSnapshotDue = false;
    const snapshot = driveSnapshot();
    sendToPage('drive:snapshot', { ...snapshot, transfers: changedTransfers(snapshot.transfers) });
  };
  setTimeout(send, Math.max(SNAPSHOT_MS, (driveBinding.queue?.size ?? 0) / ROWS_PER_MS));
}

export const hasRunningDriveUploads = (): boolean => driveBinding.queue?.hasWork() ?? false;
export const isDriveBusy = (): boolean => hasRunningDriveUploads() || zipSaver.isSaving();

/**
 * Resolves when no sign-in or sign-out is running. Rejects when the last sign-in has failed, so that no handler works
 * with an incomplete `driveBinding`.
 */
export const whenDriveSettled = (): Promise<unknown> => chain;

/** Runs a sign-in or sign-out after all earlier ones, even if these have failed. */
function afterEarlier<Result>(step: () => Promise<Result>): Promise<Result> {
  return chain.then(step, step);
}

export function boundSession(): DriveSession {
  if (!driveBinding.session) throw new Error(hostTranslator.__('drive_host_signed_out'));
  return driveBinding.session;
}

/**
 * Returns the objects that a handler needs. Throws when the user lacks the given right. The account may change during
 * each `await`, so the handler must check `isStillBound` afterwards.
 */
export function readyBinding(right: 'write' | 'edit') {
  const session = boundSession();
  const { queue, store } = driveBinding;
  if (!session.canWrite || (right === 'edit' && !session.canEdit))
    throw new Error(hostTranslator.__('drive_host_no_edit'));
  if (!queue || !store) throw new Error(hostTranslator.__('drive_host_not_ready'));
  return { session, queue, store };
}

export const isStillBound = (part: UploadQueue | WorkingCopyStore): boolean =>
  driveBinding.queue === part || driveBinding.store === part;

const isSameAccount = (one: DriveSession | null, other: DriveSession) =>
  one?.origin === other.origin && one.accountId === other.accountId;

async function bindDriveAccount(session: DriveSession): Promise<void> {
  const { origin, accountId } = session;
  const store = new WorkingCopyStore(app.getPath('userData'), `${origin}:${accountId}`, scheduleSnapshot);
  try {
    await store.load();
  } catch (error) {
    store.close();
    throw error;
  }
  driveBinding.store = store;
  driveBinding.queue = new UploadQueue({
    session() {
      const bound = driveBinding.session;
      if (!bound) throw new NativeDriveError(hostTranslator.__('drive_host_signed_out'), { code: 'account' });
      if (!isSameAccount(bound, session)) throw new NativeDriveError('The account changed.', { code: 'account' });
      return bound;
    },
    changed: scheduleSnapshot,
    authNeeded: () => sendToPage('drive:auth-needed'),
    completed: async (job) => {
      if (isStillBound(store)) await onCopyUploaded(store, job);
    },
    failed: async (job, error) => {
      if (isStillBound(store)) await onCopyUploadFailed(store, job, error);
    },
  });
}

function forgetBinding(): void {
  driveBinding.store?.close();
  Object.assign(driveBinding, { session: null, queue: null, store: null });
  scheduleSnapshot();
}

/**
 * The page calls this at every start and for every new session token. If the account is still the same, its uploads
 * continue with the new token.
 */
export async function bindDriveSession(given: DriveSession): Promise<DriveSnapshot> {
  const session = { ...given, origin: normalizeDriveOrigin(given.origin) };
  const step = afterEarlier(async () => {
    const { queue, store } = driveBinding;
    if (queue && store && isSameAccount(driveBinding.session, session)) {
      driveBinding.session = session;
      return;
    }
    zipSaver.clear();
    try {
      queue?.dispose();
      await store?.signout(false);
    } finally {
      forgetBinding();
    }
    driveBinding.session = session;
    await bindDriveAccount(session);
  });
  chain = step;
  await step;
  // The page may have been reloaded, so the state of every upload must be sent again.
  sentRows.clear();
  scheduleSnapshot();
  return driveSnapshot();
}

const uploadsQuestion = {
  title: 'drive_quit_title',
  detail: 'drive_signout_uploads_detail',
  stay: 'drive_keep_uploading',
};
const copiesQuestion = {
  title: 'drive_signout_title',
  detail: 'drive_signout_detail',
  stay: 'drive_keep_working',
};

/** Asks the user whether they accept that work is lost. Returns false when there is no window in which to ask. */
async function agrees(question: LossQuestion, go: string): Promise<boolean> {
  const win = getMainWindow();
  if (!win || win.isDestroyed()) return false;
  return confirmLoss(win, question, hostTranslator.__(go));
}

/**
 * Ends the account's uploads and deletes its working copies. If the user has clicked "Sign out" (`chosen`), asks them
 * before changes are lost, and returns false if they stay signed in. At any other sign-out, copies that are changed or
 * open in a program are kept.
 */
export function endDriveBinding(chosen: boolean): Promise<boolean> {
  const step = afterEarlier(async () => {
    const { session, queue, store } = driveBinding;
    if (!session) return true;
    if (chosen && hasRunningDriveUploads() && !(await agrees(uploadsQuestion, 'sign_out'))) return false;
    const mustAsk = chosen && (await store?.holdsWork());
    if (mustAsk && !(await agrees(copiesQuestion, 'drive_discard_signout'))) return false;
    try {
      queue?.dispose();
      // Copies with changes are deleted only if the user has just agreed to lose them.
      await store?.signout(Boolean(mustAsk));
    } catch (error) {
      forgetBinding();
      if (chosen) {
        driveBinding.session = session;
        await bindDriveAccount(session);
      }
      throw error;
    }
    forgetBinding();
    zipSaver.clear();
    return true;
  });
  chain = step.catch(() => {});
  return step;
}
