import type { AppThunk } from '../../foundation/store/store';
import { listViewChanged } from '../aiNotepadSlice';
import { defaultListView } from '../storedListView';
import { restoreListView } from './keptListView';

/**
 * Shows the list of notes instead of the settings or the action items, which would hide a note. Called before a note is
 * opened from elsewhere.
 */
export const showNotesList = (): AppThunk => (dispatch, getState) => {
  // Restores the stored view now. If the panel did that when it opens, it would hide the note.
  void dispatch(restoreListView());
  if (getState().aiNotepad.listView.selection.kind === 'surface')
    dispatch(listViewChanged({ selection: defaultListView.selection, query: '' }));
};
