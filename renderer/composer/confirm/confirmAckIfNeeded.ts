import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import { selectQuestion } from '../../foundation/dialogs/confirmDialogSlice';
import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import type { SendArguments } from '../send/SendArguments';

type AckType = SendArguments['ackType'];

/** Both dialogs store the person's "don't show again" here. */
const warnings = { T: 'important_message_modal', R: 'read_receipt_modal' };

export const mustConfirmAck = (ackType: AckType): boolean =>
  Boolean(ackType) && localStorage.getItem(warnings[ackType as 'T' | 'R']) !== 'true';

/** Warns of what such a message means to those who get it. Whoever closes the warning, by whatever way, has not agreed. */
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
        // The dialog closes first, and then says what was chosen.
        setTimeout(() => resolve(false));
      });
    });
  };
