import { combineReducers } from '@reduxjs/toolkit';
import { confirmDialog } from '../foundation/dialogs/confirmDialogSlice';
import { settingsPreferenceModal } from './settingsPreferenceModal';

/** The state of the page-wide dialogs, one member each. */
export const modalsReducer = combineReducers({
  settingsPreferenceModal,
  confirmDialog,
});
