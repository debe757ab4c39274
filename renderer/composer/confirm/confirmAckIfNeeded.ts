import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { selectQuestion } from '../../foundation/dialogs/confirmDialogSlice';
import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import type { SendArguments } from '../send/SendArguments';

type AckType = SendArguments['ackType'];

/** Storage keys under which each dialog remembers that the user has chosen "don't show again". */
const warnings = { T: 'important_message_modal', R: 'read_receipt_modal' };

export const mustConfirmAck = (ackType: AckType): boolean =>
  Boolean(ackType) && localStorage.getItem(warnings[ackType as 'T' | 'R']) !== 'true';

/**
 * Shows a dialog before the user sends an important message or asks for a read receipt. False when they cancel or close
 * the dialog.
 */
export const confirmAckIfNeeded =
  (ackType: AckType): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!mustConfirmAck(ackType)) return true;
    const { openImportantMessageWarning, openReadReceiptWarning } = confirmDialogActions;
    const open = ackType === 'T' ? openImportantMessageWarning : openReadReceiptWarning;
    return new Promise((resolve) => {
      dispatch(open({ onSend: () => resolve(true), onCancel: () => resolve(false) }));
      const question = selectQuestion(getState());
      const stop = lateBound.getStore().subscribe(() => {
        if (selectQuestion(getState()) === question) return;
        stop();
        // Waits for `onSend` or `onCancel`, which are called just after the dialog has closed. If neither is called,
        // the user has closed the dialog without a choice, which counts as a refusal.
        setTimeout(() => resolve(false));
      });
    });
  };
