import type { AppThunk } from '../../foundation/store/store';
import { noteMatchesQuery } from './noteSearch';

const AT_ONCE = 100;

/** Reads the words of all notes while nothing else is to do, so that the first letter of a search finds them read. */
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
