import { log } from '../../foundation/log/log';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { answered } from '../../server/answered';
import { toAckReport } from '../../server/chatAdapters/ackReport';
import { chatService } from '../../server/chatService/chatService';
import { readReceiptReportTypes as types } from './readReceiptReportTypes';

type Id = string | number;

interface ReportTarget {
  messageId: string;
  roomId: Id | null;
  isImportant?: boolean;
  messageAt?: number | null;
}

/** Acknowledgements often come together: one reading answers them all. */
const QUIET_MS = 400;
const TIMER = 'read report';

/** Counts the readings: only the newest may answer, and none once the dialog shows another message or nothing. */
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

/** A silent reading shows no spinner, and leaves what is shown when it fails. */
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
      // Nobody can have read what was never sent.
      if (!silent) dispatch({ type: types.SET_REPORT, report: toAckReport() });
      return;
    }
    if (!silent) dispatch({ type: types.SET_LOADING, loading: true });
    try {
      const answer = answered(await chatService.getAcknowledgementReport(getState().auth.sessionId, roomId, serverId));
      if (isCurrent()) dispatch({ type: types.SET_REPORT, report: toAckReport(answer) });
    } catch (failure) {
      log.error('[ReadReceiptReportModal/actions] fetchReportAsync ', (failure as Error)?.message);
      if (!isCurrent()) return;
      const isShown = silent && !getState().modals.readReceiptReportModal.loading;
      if (!isShown) dispatch({ type: types.SET_ERROR, error: true });
    }
  };

/** Somebody has acknowledged a message, maybe the one that is reported on. */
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
