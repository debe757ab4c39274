/*
 * Joins the reducers of the dialogs into one. The thunks and tests read the result as
 * `getState().modals`, with one key for each dialog.
 */
import { confirmDialog } from '../foundation/dialogs/confirmDialogSlice';
import { combineReducers } from '../foundation/store/combineReducers';
import { addMembersModal } from './addMembersModal';
import { addToNoteModal } from './addToNoteModal';
import { changeProfilePicModal } from './changeProfilePicModal';
import { downloadingStatusModal } from './downloadingStatusModal';
import { editMessageModal } from './editMessageModal';
import { imageViewerModal } from './imageViewerModal';
import { pdfViewerModal } from './pdfViewerModal';
import { qaSimulatorModal } from './qaSimulatorModal';
import { reactionsModal } from './reactionsModal';
import { readReceiptReportModal } from './readReceiptReportModal';
import { settingsPreferenceModal } from './settingsPreferenceModal';
import { startChatModal } from './startChatModal';
import { unreadImportantMessagesModal } from './unreadImportantMessagesModal';
import { userProfileModal } from './userProfileModal';

/**
 * The shorthand names are also the keys of the state. Renaming an import here moves that dialog's
 * state, and a thunk that reads, for example, `modals.pdfViewerModal` would no longer find it.
 * `confirmDialog` is kept here too, although its reducer belongs to the foundation.
 */
export const modalsReducer = combineReducers({
  changeProfilePicModal,
  startChatModal,
  addMembersModal,
  addToNoteModal,
  settingsPreferenceModal,
  userProfileModal,
  reactionsModal,
  readReceiptReportModal,
  unreadImportantMessagesModal,
  imageViewerModal,
  pdfViewerModal,
  downloadingStatusModal,
  editMessageModal,
  qaSimulatorModal,
  confirmDialog,
});
