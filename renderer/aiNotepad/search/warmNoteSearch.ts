import type { AppThunk } from '../../foundation/store/store';
import { noteMatchesQuery } from './noteSearch';

const AT_ONCE = 100;

/** Prepares the text of all notes for searching while the browser is idle, so that the first search is fast. */
export const warmNoteSearch = (): AppThunk => (_dispatch, getState) => {
  const notes = getState().aiNotepad.meetings.byId.rows();
  let at = 0;
  const go = () => {
    for (const note of notes.slice(at, at + AT_ONCE)) noteMatchesQuery(note, [' ']);
    at += AT_ONCE;
    if (at < notes.length) requestIdleCallback(go);
  };
  requestIdleCallback(go);
};
