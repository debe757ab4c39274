import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingSelected, meetingShown } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { readNoteCopy } from '../notesCache/noteCopies';
import { noteShowableFromMemory } from '../notesCache/noteInMemory';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { resolveServerMeetingId } from '../outbox/serverIds';
import type { Token } from '../service/notepadRequest';
import { loadMeetingAsync } from './loadMeetingAsync';

/**
 * Maximum number of milliseconds for which the previous note stays visible: `COPY_MS` while the selected note is loaded
 * from this device, `TEXT_MS` while its text is loaded from the server.
 */
const COPY_MS = 150;
const TEXT_MS = 2000;

/** Resolves when one of the promises has resolved, or after `ms` at the latest. */
function atMost(ms: number, ...steps: Array<Promise<unknown>>): Promise<unknown> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise((resolve) => {
    timer = setTimeout(resolve, ms);
  });
  return Promise.race([...steps, timeUp]).finally(() => clearTimeout(timer));
}

const whenTrue = (promise: Promise<boolean>): Promise<void> =>
  new Promise((resolve) => {
    void promise.then((isTrue) => isTrue && resolve());
  });

/**
 * Selects a note, and shows it when its text has loaded or a time limit has passed. `given` can be the note's old local
 * ID, which the server has replaced.
 */
export const showMeetingAsync =
  (token: Token, given: Id, { outsideList = false, focusNote = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const id = resolveServerMeetingId(given);
    const notepad = () => getState().aiNotepad;
    const isLocal = isLocalNoteId(id);
    const isShowable = () => noteShowableFromMemory(notepad(), id);
    const isShown = () => String(notepad().shownMeetingId) === String(id);
    const isFetched = !isLocal && !isShown() && !isShowable();
    const hold = { holdUntilLoaded: true, ...(isFetched && { holdForCopy: true }) };
    dispatch(meetingSelected({ meetingId: id, outsideList, focusNote, ...hold }));
    if (isShown()) return;
    if (!isLocal) {
      const copy = isFetched ? dispatch(readNoteCopy(id)) : Promise.resolve(false);
      const note = selectMeetingById(getState(), id);
      // The note is unknown here if it was just created on another device, and Today already lists it.
      const lacksText = !note || (note.has_ai_lifecycle === false && typeof note.notes_html !== 'string');
      if (!lacksText || !token) await atMost(COPY_MS, copy);
      else {
        const shownFromCopy = whenTrue(copy.then((isFound) => isFound && isShowable()));
        await atMost(TEXT_MS, dispatch(loadMeetingAsync(token, id)), shownFromCopy);
      }
    }
    dispatch(meetingShown({ meetingId: id }));
  };
