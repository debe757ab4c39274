import type { AppThunk } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { askAiActions } from '../state/askAiSlice';
import { messagePicked, type PickedMessage } from './askAiDockSlice';

export const openAskAiDockFocused = (): AppThunk => (dispatch) => {
  dispatch(navigationSliceActions.openAskAiDock());
  dispatch(askAiActions.askAiComposerFocusRequested());
};

/** Opens the assistant's panel, so that the user can ask about a message. */
export const askAiAboutMessage =
  (message: PickedMessage): AppThunk =>
  (dispatch) => {
    // The panel must be opened first, because opening it resets the chosen message.
    dispatch(openAskAiDockFocused());
    dispatch(messagePicked(message));
  };
