import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { createDialogReducer } from './createDialogReducer';

const { reducer, types } = createDialogReducer(
  { isOpenQaSimulatorModal: false },
  { TOGGLE_QA_SIMULATOR_MODAL: ({ toggle }: { toggle?: unknown }) => ({ isOpenQaSimulatorModal: Boolean(toggle) }) },
);

export const qaSimulatorModal = reducer;

/**
 * Opens or closes the load tester's panel. The load tester creates rooms and messages, so the chats are loaded again
 * when the panel closes.
 */
export const toggleQaSimulatorModal =
  (toggle?: boolean): AppThunk =>
  (dispatch, getState) => {
    const wasOpen = getState().modals.qaSimulatorModal.isOpenQaSimulatorModal;
    const isOpen = toggle ?? !wasOpen;
    dispatch({ type: types.TOGGLE_QA_SIMULATOR_MODAL, toggle: isOpen });
    if (!wasOpen || isOpen) return;
    try {
      dispatch(lateBound.getChatsActions().loadChatNavigationPanelDataAsync());
    } catch (failure) {
      log.error('[QaSimulatorModal]', 'the chats could not be read again', failure);
    }
  };
