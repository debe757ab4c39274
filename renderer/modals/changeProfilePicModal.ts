/*
 * Keeps one flag that tells whether a dialog is open; its action sets the given value instead of
 * flipping it.
 */
import { createDialogReducer } from './createDialogReducer';

const { reducer, types } = createDialogReducer(
  { isOpenProfilePicModal: false },
  { TOGGLE_PROFILE_PIC_CHANGE_MODAL: ({ show }: { show: boolean }) => ({ isOpenProfilePicModal: show }) },
);

export const changeProfilePicModal = reducer;

export const toggleChangeProfilePicModal = (show: boolean) => ({ type: types.TOGGLE_PROFILE_PIC_CHANGE_MODAL, show });
