/*
 * Keeps the content and the visibility of a download dialog, each changed by its own action.
 * Closing leaves the texts and the percentage in place, so the dialog reopens with its last
 * content.
 */
import type { AppThunk } from '../foundation/store/store';
import { createDialogReducer } from './createDialogReducer';

interface DownloadingStatusState {
  isOpenDownloadingStatusModal: boolean;
  icon: string;
  heading: string;
  bodyText: string;
  /** From 0 to 100. */
  downloadingPercent: number;
  /** True when an update of the app is being downloaded. */
  isUpdate: boolean;
}

const initialState: DownloadingStatusState = {
  isOpenDownloadingStatusModal: false,
  icon: '',
  heading: '',
  bodyText: '',
  downloadingPercent: 0,
  isUpdate: false,
};

/**
 * Includes the open flag, so one changeContent call can fill and open the dialog together.
 */
type Content = Partial<DownloadingStatusState>;

const { reducer, types } = createDialogReducer(initialState, {
  SHOW_DOWNLOADING_STATUS_MODAL: ({ toggle }: { toggle: boolean }) => ({ isOpenDownloadingStatusModal: toggle }),
  // The action's type is taken out, because the remaining fields are merged into the state.
  CHANGE_CONTENT_DOWNLOADING_STATUS_MODAL: ({ type: _type, ...content }: Content & { type: string }) => content,
});

export const downloadingStatusModal = reducer;

export const changeContent = (content: Content) => ({
  ...content,
  type: types.CHANGE_CONTENT_DOWNLOADING_STATUS_MODAL,
});

export const toggleDownloadingStatusModal =
  (toggle?: boolean): AppThunk =>
  (dispatch, getState) => {
    // Read at dispatch, so a call without an argument flips the current state, while an explicit
    // false still closes.
    const isOpen = getState().modals.downloadingStatusModal.isOpenDownloadingStatusModal;
    dispatch({ type: types.SHOW_DOWNLOADING_STATUS_MODAL, toggle: toggle ?? !isOpen });
  };

/** Closes only the dialog. The host still finishes the download. */
export const cancelDownload = () => toggleDownloadingStatusModal(false);
