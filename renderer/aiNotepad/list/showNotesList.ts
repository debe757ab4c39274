import type { AppThunk } from '../../foundation/store/store';
import { listViewChanged } from '../aiNotepadSlice';
import { defaultListView } from '../storedListView';
import { restoreListView } from './keptListView';

/** A note that is opened from elsewhere can't be seen while the settings or the action items stand in its place. */
export const showNotesList = (): AppThunk => (dispatch, getState) => {
  // Shows the list as the panel would take it up when it opens.
  void dispatch(restoreListView());
  if (getState().aiNotepad.listView.selection.kind === 'surface')
    dispatch(listViewChanged({ selection: defaultListView.selection, query: '' }));
};
