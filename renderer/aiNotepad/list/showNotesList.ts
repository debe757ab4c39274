import type { AppThunk } from '../../foundation/store/store';
import { listViewChanged } from '../aiNotepadSlice';
import { defaultListView } from '../storedListView';
import { restoreListView } from './keptListView';

/**
 * Called before a note is opened from elsewhere. While the settings or the action items are shown, it would not be
 * visible.
 */
export const showNotesList = (): AppThunk => (dispatch, getState) => {
  // Otherwise, the panel would restore an old view when it opens.
  void dispatch(restoreListView());
  if (getState().aiNotepad.listView.selection.kind === 'surface')
    dispatch(listViewChanged({ selection: defaultListView.selection, query: '' }));
};
