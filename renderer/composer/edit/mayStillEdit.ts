import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';

/** The company may have switched editing off since the correction was begun: then its editor stays, with what was typed. */
export const mayStillEdit = (): AppThunk<boolean> => (_dispatch, getState) => {
  const isOff = getState().auth.conf.AllowEditChatMessages === false;
  if (isOff) showToast('chat_edit_switched_off', 'error');
  return !isOff;
};
