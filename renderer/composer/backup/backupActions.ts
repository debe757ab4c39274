import { MINUTE_MS } from '../../../common/durations';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast, TOAST_MS } from '../../foundation/utils/showToast';
import { describeFailure, failureWords } from '../../server/chatAdapters/failures';
import { toEscalation } from '../../server/chatAdapters/messageExtras';
import type { Escalation } from '../../server/chatAdapters/records';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { clearMessageEscalation, getMessage, setMessageEscalation } from '../../server/chatService/composerExtras';
import {
  BACKUP_WAIT_CHOICES,
  backupDialogClosed,
  backupDialogFailed,
  backupDialogOpened,
  backupDialogSaving,
  escalationBusyFinished,
  escalationBusyStarted,
} from '../composerSlice';
import { askComposerConfirm } from '../confirm/composerConfirm';
import { findMessageByServerId, patchMessageByServerId } from '../send/messageByServerId';
import { backupCaches } from './backupCaches';

/** Minutes until the backup person is notified, keyed by the server's name for this time. */
const minutesByLabel: Record<string, number> = { '1 hour': 60, '2 hours': 120, '4 hours': 240, '1 day': 1440 };

/**
 * Returns after how many minutes the backup person is notified. If the chosen time is unknown, it is estimated from the
 * remaining time. Undefined when the dialog must show the default.
 */
function waitOf(serverId: number, note: Escalation | null): number | undefined {
  if (!note) return undefined;
  const { escalateAt, waitLabel } = note;
  const saved = backupCaches.savedWaits.get(serverId);
  if (saved && saved.escalateAt === escalateAt) return saved.minutes;
  if (waitLabel && Object.hasOwn(minutesByLabel, waitLabel)) return minutesByLabel[waitLabel];
  const left = escalateAt === null ? 0 : Math.ceil((escalateAt - Date.now()) / MINUTE_MS);
  return left > 0 ? (BACKUP_WAIT_CHOICES.find((choice) => choice >= left) ?? BACKUP_WAIT_CHOICES.at(-1)) : undefined;
}

interface SentMessage {
  chatId: string;
  roomId: number;
  serverId: number;
  /** Contains the current backup person, whom the dialog shows when it opens. */
  note: Escalation | null;
}

export const openBackupDialogForMessage =
  ({ chatId, roomId, serverId, note }: SentMessage): AppThunk =>
  (dispatch) => {
    if (!chatId || typeof roomId !== 'number' || typeof serverId !== 'number') return;
    const person = note?.backupId ? { id: note.backupId, name: note.backupName ?? '', avatarUrl: '' } : null;
    dispatch(backupDialogOpened({ chatId, roomId, serverId, person, minutes: waitOf(serverId, note) }));
  };

export const closeBackupDialog = (): AppThunk => (dispatch, getState) => {
  if (!getState().composer.backupDialog?.saving) dispatch(backupDialogClosed());
};

/** Saves what the user has chosen in the open dialog: the backup person, and after how long this person is notified. */
export const saveBackupAsync = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { backupDialog: dialog } = getState().composer;
  if (!dialog || dialog.saving) return false;
  const refuse = (text: string) => {
    dispatch(backupDialogFailed(text));
    return false;
  };
  const { roomId, serverId, person, minutes } = dialog;
  if (!person) return refuse(translator.__('chat_backup_choose_person'));
  const stillSignedIn = whileSignedIn(getState);
  dispatch(backupDialogSaving());
  try {
    const { sessionId } = getState().auth;
    const response = await setMessageEscalation(sessionId, roomId, serverId, { userId: person.id, minutes });
    if (!stillSignedIn()) return false;
    if (!response) return refuse(translator.__('something_went_wrong'));
    const escalation = toEscalation(response.escalation);
    if (escalation?.escalateAt) {
      backupCaches.savedWaits.set(serverId, { minutes, escalateAt: escalation.escalateAt });
    }
    dispatch(patchMessageByServerId(roomId, serverId, { escalation }));
    dispatch(backupDialogClosed());
    return true;
  } catch (failure) {
    log.warn('[composer/backup-save]', describeFailure(failure));
    return stillSignedIn() && refuse(failureWords(failure));
  }
};

/** Asks the user to confirm, then removes the backup person of a message. */
export const removeBackupAsync =
  ({ roomId, serverId, name }: { roomId: number; serverId: number; name: string }): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const isBusy = () => getState().composer.escalationBusy.includes(serverId);
    const stillSignedIn = whileSignedIn(getState);
    if (isBusy() || !(await dispatch(askComposerConfirm('remove_backup', undefined, name)))) return false;
    if (isBusy() || !stillSignedIn()) return false;
    const fail = (text: string) => {
      showToast(text, 'error', { autoClose: TOAST_MS });
      // The request may have failed because the backup person was changed on another device, so the current one is
      // loaded.
      void dispatch(rereadEscalationAsync(roomId, serverId));
      return false;
    };
    dispatch(escalationBusyStarted(serverId));
    try {
      const response = await clearMessageEscalation(getState().auth.sessionId, roomId, serverId);
      if (!stillSignedIn()) return false;
      if (!response) return fail(translator.__('something_went_wrong'));
      dispatch(patchMessageByServerId(roomId, serverId, { escalation: toEscalation(response.escalation) }));
      return true;
    } catch (failure) {
      log.warn('[composer/backup-remove]', describeFailure(failure));
      return stillSignedIn() && fail(failureWords(failure));
    } finally {
      if (stillSignedIn()) dispatch(escalationBusyFinished(serverId));
    }
  };

/** Reloads the backup person of one of the user's own messages. Messages of others are ignored. */
export const rereadEscalationAsync =
  (roomId: number | string, serverId: number | string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const message = findMessageByServerId(getState(), roomId, serverId);
    if (!message || String(message.userId) !== String(selectCurrentUserId(getState()))) return;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const response = await getMessage(getState().auth.sessionId, roomId, serverId);
      const read = response?.message;
      if (!stillSignedIn() || !isPayload(read) || !('escalation' in read)) return;
      dispatch(patchMessageByServerId(roomId, serverId, { escalation: toEscalation(read.escalation) }));
    } catch (failure) {
      log.warn('[composer/escalation-reread]', describeFailure(failure));
    }
  };
