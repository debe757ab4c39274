/*
 * Renders nothing and works through effects that connect the store with saving, loading and
 * cleaning up. Once the view is restored, the selected ID is copied to `openNoteId`, which belongs
 * to the `listView` that is saved on each change. The ID of a note that the user leaves goes to
 * `discardIfEmpty`, both on a switch and on unmount.
 */
import { useEffect, useLayoutEffect, useRef } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { listViewChanged } from '../aiNotepadSlice';
import { restoreListView, saveListView } from '../list/savedListView';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import { sameId } from '../records/sameId';
import { discardIfEmpty } from './discardIfEmpty';

/**
 * Restores the list and the note that were open when the notepad was last used. Also deletes notes that the user leaves
 * empty.
 */
export function ListViewPersistence(): null {
  const dispatch: AppDispatch = useDispatch();
  const { getState } = useStore<RootState>();
  const listView = useSelector(({ aiNotepad }: RootState) => aiNotepad.listView);
  const selectedId = useSelector(({ aiNotepad }: RootState) => aiNotepad.selectedMeetingId);
  const { restored, selection, openNoteId } = listView;

  // Layout effects run before the other effects of the same render, so restoring starts before the
  // first save.
  useLayoutEffect(() => {
    void dispatch(restoreListView());
  }, [dispatch]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: stores every change
  useEffect(() => {
    dispatch(saveListView());
  }, [dispatch, listView]);
  useEffect(() => {
    // Without `restored`, a selection that is still unset could replace the note that is about to
    // be restored.
    if (restored && !sameId(selectedId, openNoteId)) dispatch(listViewChanged({ openNoteId: selectedId }));
  }, [dispatch, restored, selectedId, openNoteId]);

  // A string such as `notebook 3` stays equal when `selection` is a new object with the same
  // content, so the notebooks aren't loaded again.
  const place = selection.kind === 'notebook' ? `notebook ${selection.id}` : `${selection.kind} ${selection.key}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: updates the counts whenever the user opens another list
  useEffect(() => {
    void dispatch(loadNotebooksAsync());
  }, [dispatch, place]);

  const left = useRef(selectedId);
  useEffect(() => {
    // On a switch from note 4 to note 9, `before` is 4. On the first run both IDs are equal, so
    // nothing is discarded.
    const before = left.current;
    left.current = selectedId;
    if (before !== null && !sameId(before, selectedId)) void dispatch(discardIfEmpty(before));
  }, [dispatch, selectedId]);
  useEffect(
    () => () => {
      // Read from the store on unmount, because `selectedId` would still be the value from when
      // this effect was set up.
      const { selectedMeetingId } = getState().aiNotepad;
      if (selectedMeetingId !== null) void dispatch(discardIfEmpty(selectedMeetingId, { closing: true }));
    },
    [dispatch, getState],
  );
  return null;
}
