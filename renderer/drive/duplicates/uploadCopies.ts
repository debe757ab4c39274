import type { TransferRow } from '../../../common/driveHostRecords';
import { log } from '../../foundation/log/log';
import { inOrder } from '../../foundation/session/inOrder';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import { sleep } from '../../foundation/utils/timing';
import type { Token } from '../../server/chatService/serviceAnswers';
import { outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { undoDriveTrashAsync } from '../files/driveFileActions';
import { onceAtATime } from '../jobs/onceAtATime';
import { driveBackoffMs } from '../jobs/receiptRules';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { getDriveItem, trashDriveItem } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import { driveText } from '../text/driveText';
import { undoToast } from '../text/undoToast';
import { driveDuplicatesService as service } from './driveDuplicatesService';
import { TAG } from './duplicatesReceipts';
import type { DuplicateLookup } from './duplicatesSchemas';
import type { UploadCopy } from './duplicatesState';
import { isDriveDuplicatesAvailable } from './isDriveDuplicatesAvailable';

const LOOKUPS_AT_ONCE = 2;
/**
 * Maximum milliseconds until a check for copies starts, and again until it has a result. The user wouldn't expect a
 * later hint about the upload.
 */
const LONGEST_WAIT_MS = 30_000;

/**
 * IDs of the uploads that were already checked for copies, or were complete before the page was loaded. Keyed by
 * account.
 */
const known = new Map<string, Set<string>>();
atSessionEnd(() => known.clear());

/** Checks for each newly finished upload whether the drive already contained the same file. */
export const watchDriveUploads =
  (rows: TransferRow[]): AppThunk =>
  (dispatch, getState) => {
    const { account } = getState().drive;
    if (!account) return;
    const complete = rows.filter(({ status }) => status === 'complete');
    const seen = known.get(account);
    if (!seen) {
      known.set(account, new Set(complete.map(({ id }) => id)));
      return;
    }
    for (const row of complete) {
      if (seen.has(row.id)) continue;
      seen.add(row.id);
      void dispatch(lookupUploadedCopyAsync(row));
    }
  };

let runningCount = 0;
const waiting: Array<() => void> = [];

/** Runs `work` as soon as fewer than two checks for copies are running. Skips it if the wait is too long. */
async function inTurn(work: () => Promise<void>): Promise<void> {
  const since = performance.now();
  if (runningCount >= LOOKUPS_AT_ONCE) await new Promise<void>((resolve) => waiting.push(resolve));
  else runningCount += 1;
  try {
    if (performance.now() - since <= LONGEST_WAIT_MS) await work();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else runningCount -= 1;
  }
}

/**
 * Returns the files in the drive with the same contents as an uploaded file. Null if the server takes too long to read
 * the uploaded file.
 */
const findMatches =
  (driveId: string, itemId: string, isCurrent: () => boolean): AppThunk<Promise<DuplicateLookup['matches'] | null>> =>
  async (_dispatch, getState) => {
    const deadline = performance.now() + LONGEST_WAIT_MS;
    for (let attempt = 0; isCurrent(); attempt += 1) {
      const { status, matches } = await service.lookup(getState().auth.sessionId, driveId, itemId);
      if (status !== 'pending') {
        log.info(TAG, `Lookup ${itemId} (${status}): ${matches.length} matches`);
        return status === 'ready' ? matches : [];
      }
      const waitMs = driveBackoffMs(attempt);
      if (performance.now() + waitMs > deadline) break;
      await sleep(waitMs);
    }
    return null;
  };

const lookUp =
  ({ driveId, name }: TransferRow, itemId: string, isCurrent: () => boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { account } = getState().drive;
    try {
      const matches = await dispatch(findMatches(driveId, itemId, isCurrent));
      const best = matches?.[0];
      if (!best || !isCurrent()) return;
      const match = { id: best.id, name: best.name, parentId: best.parent_id ?? null, path: best.path ?? '' };
      dispatch(driveActions.uploadCopyFound({ account, copy: { itemId, driveId, name, match } }));
    } catch (failure) {
      log.warn(TAG, `Lookup failed: ${toDriveApiError(failure).code}`);
    }
  };

/** Finds out whether the user's own drive already contained the uploaded file. */
export const lookupUploadedCopyAsync =
  (row: TransferRow): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { myDriveId, config } = getState().drive;
    const { itemId, status, newFile, driveId } = row;
    if (!itemId || status !== 'complete' || !newFile || driveId !== myDriveId) return;
    if (!isDriveDuplicatesAvailable(config)) return;
    const { account, isCurrent } = beginDriveWork(getState);
    await onceAtATime(`lookup ${account} ${itemId}`, () => inTurn(() => dispatch(lookUp(row, itemId, isCurrent))));
  };

/** True while the drive still contains the other file that was identical to the uploaded one. */
async function isStillThere(token: Token, { driveId, match }: UploadCopy): Promise<boolean> {
  const item = await getDriveItem(token, driveId, match.id).catch(toDriveApiError);
  if (!(item instanceof DriveApiError)) return !item.deleted_at;
  if (item.isGone) return false;
  throw item;
}

/**
 * Moves an uploaded file to the trash, but only if the drive still contains an identical file. One of the files may
 * have been edited since the upload.
 */
const removeCopy =
  (copy: UploadCopy): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { itemId, driveId, name } = copy;
    const { token, account, isCurrent } = beginDriveWork(getState);
    try {
      const matches = (await isStillThere(token, copy)) ? await dispatch(findMatches(driveId, itemId, isCurrent)) : [];
      if (!isCurrent()) return;
      if (!matches) throw new DriveApiError(driveText('dup_skip_failed'));
      const isSpare = matches.some(({ id }) => id === copy.match.id);
      if (!isSpare) {
        dispatch(driveActions.uploadCopiesForgotten([itemId]));
        showToast(driveText('dup_skip_would_empty_group'), 'warning');
        return;
      }
      await trashDriveItem(token, driveId, itemId);
    } catch (failure) {
      const { code, message } = toDriveApiError(failure);
      log.warn(TAG, `Could not remove an uploaded copy: ${code}`);
      if (!isCurrent()) return;
      showToast(message, 'error');
      if (outcomeOfChange(failure) === 'unknown') await dispatch(loadDriveLocationAsync());
      return;
    }
    if (!isCurrent()) return;
    dispatch(driveActions.uploadCopiesForgotten([itemId]));
    const { detail } = getState().drive;
    if (detail?.id === itemId && detail.drive_id === driveId) dispatch(driveActions.closeDetails());
    const undo = () => {
      if (isCurrent())
        void dispatch(undoDriveTrashAsync({ id: itemId, drive_id: driveId, kind: 'file', name }, account));
    };
    const text = translateFormat('drive_trashed_done', { name });
    showToast(text, 'success', { ...undoToast, action: { label: 'drive_undo', onClick: undo } });
    await dispatch(loadDriveLocationAsync());
  };

/**
 * Moves an uploaded file to the trash, but never two at the same time. Otherwise, two identical uploads could both be
 * removed.
 */
export const removeUploadedCopyAsync =
  (itemId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { duplicates, config } = getState().drive;
    const copy = duplicates.uploads.find((each) => each.itemId === itemId);
    if (!copy || config?.capabilities.destructive !== true) return;
    const remove = () => dispatch(removeCopy(copy));
    await onceAtATime(`remove copy ${itemId}`, () => inOrder('drive uploaded copies', remove));
  };
