import type { AppThunk } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { askAiActions } from '../state/askAiSlice';
import { messagePicked, type PickedMessage } from './askAiDockSlice';

export const openAskAiDockFocused = (): AppThunk => (dispatch) => {
  dispatch(navigationSliceActions.openAskAiDock());
  dispatch(askAiActions.askAiComposerFocusRequested());
};

/** Opens the dock with a question about a message. */
export const askAiAboutMessage =
  (message: PickedMessage): AppThunk =>
  (dispatch) => {
    // In this order: a dock that opens forgets what was picked before.
    dispatch(openAskAiDockFocused());
    dispatch(messagePicked(message));
  };
