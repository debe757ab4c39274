import type { AppThunk } from '../../foundation/store/store';
import { listViewChanged } from '../aiNotepadSlice';
import { defaultListView } from './listViewStorage';
import { restoreListView } from './savedListView';

/**
 * Called before a note is opened, for example through a link. Shows the list of notes instead of the settings or the
 * action items, which would hide the note.
 */
export const showNotesList = (): AppThunk => (dispatch, getState) => {
  // Restores the notepad's last view first. If this happened later, it could hide the note.
  void dispatch(restoreListView());
  if (getState().aiNotepad.listView.selection.kind === 'surface')
    dispatch(listViewChanged({ selection: defaultListView.selection, query: '' }));
};
