import { createUuid } from '../../composer/createUuid';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { sleep } from '../../foundation/utils/timing';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { loadDrivesAsync, loadMyDriveAsync } from '../browsing/driveNavigation';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { lookupUploadedCopyAsync } from '../duplicates/uploadCopies';
import { onceAtATime } from '../jobs/onceAtATime';
import { driveBackoffMs } from '../jobs/receiptRules';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { type DriveUploadSession, getUploadSession, saveAttachmentToDrive } from '../service/driveService';
import { beginDriveWork } from '../state/beginDriveWork';
import { driveActions } from '../state/driveSlice';
import type { DrivePicker, PickerFile } from '../state/driveState';
import { driveText } from '../text/driveText';
import { sameNameText } from '../text/sameNameText';
import { showTransferError } from '../transfers/showTransferError';
import type { RemoteTransfer } from './remoteTransfer';

export type { RemoteTransfer };

/** Opens the drive dialog of a chat, to save files of a message or to send a drive file. */
export const openSaveToDrivePicker =
  (picker: DrivePicker): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { gate, config } = getState().drive;
    if (!AppNav.Get().useDriveChat || gate !== 'ready' || config?.capabilities.chat !== true) return;
    dispatch(driveActions.pickerChanged(picker));
    await Promise.all([dispatch(loadDrivesAsync()), dispatch(loadMyDriveAsync())]);
  };

type Result = NonNullable<DriveUploadSession['result']>;

function completed(row: RemoteTransfer, { drive_item_id: itemId, same_name }: Result) {
  const sameName = typeof same_name === 'string' && same_name ? same_name : undefined;
  return {
    ...row,
    status: 'complete' as const,
    loaded: row.size,
    ...(sameName && { sameName }),
    ...(itemId && { itemId }),
    ...(itemId && !sameName && { newFile: true }),
  };
}

const isOver = ({ status }: DriveUploadSession) => status === 'failed' || status === 'expired';

/** Polls the server until it has copied the attachment to the drive. */
export const followAttachmentSaveAsync =
  (row: RemoteTransfer, token: string, account?: string): AppThunk<Promise<void>> =>
  (dispatch, getState) =>
    onceAtATime(`save attachment ${row.id}`, async () => {
      const work = beginDriveWork(getState);
      if (account !== undefined && account !== work.account) return;
      const show = (shown: RemoteTransfer) =>
        dispatch(driveActions.remoteTransferChanged({ account: work.account, row: shown }));
      const { token: _lost, ...withoutToken } = row.source;
      let following: RemoteTransfer = { ...row, status: 'saving', error: null, source: { ...row.source, token } };
      show(following);
      try {
        for (let attempt = 0; work.isCurrent(); attempt += 1) {
          const session = await getUploadSession(getState().auth.sessionId, token).catch(toDriveApiError);
          if (!work.isCurrent()) return;
          const isCutOff = session instanceof DriveApiError;
          if (isCutOff && isRefused(session)) throw session;
          if (!isCutOff && session.status === 'completed') {
            const complete = completed(following, session.result ?? {});
            show(complete);
            // Two colleagues may send different files with the same name. The drive then lists only the second
            // one, as a new version of the first.
            const { name, sameName } = complete;
            if (sameName && sameName !== 'none') showToast(`${name}: ${sameNameText(sameName)}`, 'warning');
            void dispatch(loadDriveLocationAsync());
            void dispatch(lookupUploadedCopyAsync(complete));
            return;
          }
          if (!isCutOff && isOver(session)) {
            following = { ...following, source: withoutToken };
            throw new DriveApiError(session.error || driveText('copy_incomplete'));
          }
          // While the connection is lost, the server continues to copy the attachment, so the transfer hasn't failed.
          show({ ...following, error: isCutOff ? driveText('host_resuming') : null });
          await sleep(driveBackoffMs(attempt));
        }
      } catch (failure) {
        if (!work.isCurrent()) return;
        const { message, isGone } = toDriveApiError(failure);
        // With a token, a retry only asks for the status of the copy. So the token is removed if the copy no longer
        // exists, and the user must choose a folder and start again.
        show({ ...following, status: 'failed', error: message, ...(isGone && { source: withoutToken }) });
        // The list of transfers is not visible in a chat, so the error is also shown as a toast.
        dispatch(showTransferError(`${row.name}: ${message}`));
      }
    });

const savingRow = (file: PickerFile, messageId: string, driveId: string, parentId: string | null): RemoteTransfer => ({
  id: createUuid(),
  name: file.name,
  relativePath: file.name,
  size: file.size,
  loaded: 0,
  status: 'saving',
  error: null,
  driveId,
  parentId,
  source: { messageId, attachmentId: file.id },
});

/** Saves the files of a message in a folder of the drive. The server copies one file after the other. */
export const saveAttachmentsToDrive =
  (driveId: string, folderId: string | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { picker } = getState().drive;
    if (picker?.kind !== 'save') return;
    const { account, isCurrent } = beginDriveWork(getState);
    dispatch(driveActions.pickerChanged(null));
    showToast('drive_saving_attachment', 'info');
    for (const file of picker.files) {
      if (!isCurrent()) return;
      const row = savingRow(file, picker.messageId, driveId, folderId);
      dispatch(driveActions.remoteTransferChanged({ account, row }));
      try {
        const { sessionId } = getState().auth;
        const { token } = await saveAttachmentToDrive(sessionId, picker.messageId, file.id, driveId, folderId, row.id);
        if (!isCurrent()) return;
        await dispatch(followAttachmentSaveAsync(row, token, account));
      } catch (failure) {
        if (!isCurrent()) return;
        const error = (failure instanceof Error && failure.message) || driveText('save_failed');
        dispatch(driveActions.remoteTransferChanged({ account, row: { ...row, status: 'failed', error } }));
        dispatch(showTransferError(`${file.name}: ${error}`));
      }
    }
  };
