import { log } from '../../foundation/log/log';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { toAckReport } from '../../server/chatAdapters/ackReport';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';
import { readReceiptReportTypes as types } from './readReceiptReportTypes';

type Id = string | number;

interface ReportTarget {
  messageId: string;
  roomId: Id | null;
  isImportant?: boolean;
  messageAt?: number | null;
}

/**
 * Milliseconds to wait for further confirmations, so that one request is enough when several people confirm a message
 * at the same time.
 */
const QUIET_MS = 400;
const TIMER = 'read report';

/** Sequence number of the latest request. Responses to earlier requests are ignored. */
let reading = 0;

function forgetReading(): void {
  stopSessionTimer(TIMER);
  reading += 1;
}

const initReadReceiptReportModal =
  ({ messageId, roomId, isImportant = false, messageAt = null }: ReportTarget): AppThunk =>
  (dispatch) => {
    forgetReading();
    dispatch({ type: types.TOGGLE, toggle: true });
    dispatch({ type: types.SET_CONTEXT, messageId, roomId, isImportant, messageAt });
  };

const toggle =
  (isOpen?: boolean): AppThunk =>
  (dispatch, getState) => {
    const willOpen = isOpen ?? !getState().modals.readReceiptReportModal.isOpenReadReceiptReportModal;
    if (!willOpen) forgetReading();
    dispatch({ type: types.TOGGLE, toggle: willOpen });
  };

/**
 * Loads the list of people who have read the message. With `silent`, no spinner is shown, and the old list stays if
 * loading fails.
 */
const fetchReportAsync =
  ({ silent = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { isOpenReadReceiptReportModal, messageId, roomId } = getState().modals.readReceiptReportModal;
    if (!isOpenReadReceiptReportModal) return;
    reading += 1;
    const own = reading;
    const stillSignedIn = whileSignedIn(getState);
    const isCurrent = () => own === reading && stillSignedIn();
    if (!roomId) {
      if (!silent) dispatch({ type: types.SET_ERROR, error: true });
      return;
    }
    const serverId = getState().messages.byId.get(messageId)?.serverId;
    if (!serverId) {
      // The message is still being sent, so nobody can have read it.
      if (!silent) dispatch({ type: types.SET_REPORT, report: toAckReport() });
      return;
    }
    if (!silent) dispatch({ type: types.SET_LOADING, loading: true });
    try {
      const response = requireResponse(
        await chatService.getAcknowledgementReport(getState().auth.sessionId, roomId, serverId),
      );
      if (isCurrent()) dispatch({ type: types.SET_REPORT, report: toAckReport(response) });
    } catch (failure) {
      log.error('[ReadReceiptReportModal/actions] fetchReportAsync ', (failure as Error)?.message);
      if (!isCurrent()) return;
      const isShown = silent && !getState().modals.readReceiptReportModal.loading;
      if (!isShown) dispatch({ type: types.SET_ERROR, error: true });
    }
  };

/**
 * Called when somebody has confirmed a message, or when the members of its room have changed. If the dialog with the
 * readers of this message is open, loads them again.
 */
const refreshReportForAckAsync =
  (acked: { roomId: Id; messageId: Id }): AppThunk =>
  (dispatch, getState) => {
    const { modals, messages } = getState();
    const { isOpenReadReceiptReportModal, messageId, roomId } = modals.readReceiptReportModal;
    const serverId = messages.byId.get(messageId)?.serverId;
    const isShown = serverId === Number(acked.messageId) && String(roomId) === String(acked.roomId);
    if (!isOpenReadReceiptReportModal || !isShown) return;
    stopSessionTimer(TIMER);
    startSessionTimer(TIMER, QUIET_MS, () => dispatch(fetchReportAsync({ silent: true })));
  };

export const readReceiptReportActions = {
  initReadReceiptReportModal,
  toggle,
  fetchReportAsync,
  refreshReportForAckAsync,
};
