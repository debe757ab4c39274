import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';

/**
 * False when the company has switched editing off since the edit was started. The editor must then stay open, so that
 * the text isn't lost.
 */
export const checkEditingAllowed = (): AppThunk<boolean> => (_dispatch, getState) => {
  const isOff = getState().auth.conf.AllowEditChatMessages === false;
  if (isOff) showToast('chat_edit_switched_off', 'error');
  return !isOff;
};
