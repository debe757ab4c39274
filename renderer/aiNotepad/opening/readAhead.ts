/*
 * Loads notes into memory before the user opens them. `readAhead` puts the requested IDs at the
 * front of `waiting`, and `pump` takes them from there and loads them through `openMeeting`, while
 * `reading` holds the IDs in progress. When a load ends, whether it succeeded or not, `pump` runs
 * again to fill the free slot. Both collections live outside the store, so they are emptied when
 * the session ends.
 */
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { preloadEditor } from '../editor/preloadedEditor';
import { selectMeetingById, selectNoteHtml } from '../notepadSelectors';
import { noteCompleteInMemory } from '../notesCache/noteInMemory';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { isOpening, openMeeting } from './openMeeting';

const MAX_WAITING = 4;
const MAX_AT_ONCE = 2;

let waiting: string[] = [];
const reading = new Set<string>();
atSessionEnd(() => {
  waiting = [];
  reading.clear();
});

/** Information about the network connection. Not all browsers provide it. */
interface Connection {
  saveData?: boolean;
  metered?: boolean;
  type?: string;
  effectiveType?: string;
}

/** False when preloading could cost the user money or slow down other requests. */
function canReadAhead({ navigation, auth }: RootState): boolean {
  try {
    if (navigation.isOnline === false || !auth.sessionId || document.hidden) return false;
    const { connection } = navigator as Navigator & { connection?: Connection };
    return (
      !connection?.saveData &&
      !connection?.metered &&
      connection?.type !== 'cellular' &&
      !connection?.effectiveType?.endsWith('2g')
    );
  } catch {
    return false;
  }
}

function isEligible(state: RootState, id: Id): boolean {
  const note = selectMeetingById(state, id);
  if (!note || isLocalNoteId(id) || isOpening(id)) return false;
  const isFinished = note.has_ai_lifecycle === false || note.status === 'completed';
  return isFinished && !noteCompleteInMemory(state.aiNotepad, id);
}

const pump = (): AppThunk => (dispatch, getState) => {
  while (reading.size < MAX_AT_ONCE && waiting.length) {
    if (!canReadAhead(getState())) {
      // Drops the queue instead of pausing it. Preloading resumes only with a new call of
      // `readAhead`.
      waiting = [];
      return;
    }
    const id = waiting.shift() as string;
    // Checked again, because the note may have been opened or loaded while it waited.
    if (!isEligible(getState(), id)) continue;
    reading.add(id);
    log.debug('[aiNotepad/readAhead]', `reading note ${id} ahead`);
    void dispatch(openMeeting(getState().auth.sessionId ?? '', id, { readAhead: true })).finally(() => {
      // After sign-out, `reading` is empty, so no further notes are preloaded.
      if (reading.delete(id)) dispatch(pump());
    });
  }
};

/** Preloads notes that the user will probably open next. The most recently requested notes are loaded first. */
export const readAhead =
  (ids: readonly Id[]): AppThunk =>
  (dispatch, getState) => {
    const [next] = ids;
    // Uses text that is already in the store, so it comes before the network check.
    if (typeof selectMeetingById(getState(), next)?.notes_html === 'string')
      preloadEditor(selectNoteHtml(getState(), next));
    if (!canReadAhead(getState())) return;
    // IDs become strings first, so 5 and "5" count as one note.
    const wanted = [...new Set(ids.map(String))].filter((id) => !reading.has(id) && isEligible(getState(), id));
    if (!wanted.length) return;
    // For example, when 6, 5, 4, 3 are waiting, a request for 7 leaves 7, 6, 5, 4.
    waiting = [...wanted, ...waiting.filter((id) => !wanted.includes(id))].slice(0, MAX_WAITING);
    dispatch(pump());
  };
