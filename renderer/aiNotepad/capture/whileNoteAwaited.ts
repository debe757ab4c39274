import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { whileAwaited } from '../../navigation/whileAwaited';
import type { Id } from '../../server/endpoints/pathParts';
import { openNoteInPanel } from '../opening/openNoteInPanel';
import { resolveServerMeetingId } from '../outbox/serverIds';
import type { NotepadMeeting } from '../records/meetingRecords';

export type OpenNote = (meeting: Pick<NotepadMeeting, 'id' | 'title'>) => void;

/**
 * Call this when the user requests a note that takes time to create. Returns a function that opens the finished note at
 * once if the user still waits for it. Otherwise it shows a toast with a link to the note.
 */
export const whileNoteAwaited =
  (open: (id: Id) => AppThunk<unknown> = openNoteInPanel): AppThunk<OpenNote> =>
  (dispatch, getState) => {
    const { aiNotepad, navigation } = getState();
    const isStillThere = () => {
      const now = getState();
      // Compares the server IDs, because a new note may have received its ID meanwhile.
      const isSameNote =
        resolveServerMeetingId(now.aiNotepad.selectedMeetingId ?? '') ===
        resolveServerMeetingId(aiNotepad.selectedMeetingId ?? '');
      return isSameNote && now.navigation.showNotepadPanel === navigation.showNotepadPanel;
    };
    const bringUp = whileAwaited(getState, isStillThere);
    return ({ id, title }) =>
      void bringUp(title || translator.__('ai_notepad_untitled_note'), () => dispatch(open(id)));
  };
