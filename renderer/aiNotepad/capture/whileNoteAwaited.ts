import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { whileAwaited } from '../../navigation/whileAwaited';
import type { Id } from '../../server/endpoints/pathParts';
import { openNoteInPanel } from '../opening/openNoteInPanel';
import { resolveServerMeetingId } from '../outbox/serverIds';
import type { NotepadMeeting } from '../records/meetingRecords';

export type OpenNote = (meeting: Pick<NotepadMeeting, 'id' | 'title'>) => void;

/**
 * For a note that takes its time to be made. Called when the person asks for it, it gives what opens it: at once if they
 * still wait for it. Whoever writes by then, or reads something else, is offered it.
 */
export const whileNoteAwaited =
  (open: (id: Id) => AppThunk<unknown> = openNoteInPanel): AppThunk<OpenNote> =>
  (dispatch, getState) => {
    const { aiNotepad, navigation } = getState();
    const isStillThere = () => {
      const now = getState();
      // A note that was made here may have got its id from the server meanwhile.
      const isSameNote =
        resolveServerMeetingId(now.aiNotepad.selectedMeetingId ?? '') ===
        resolveServerMeetingId(aiNotepad.selectedMeetingId ?? '');
      return isSameNote && now.navigation.showNotepadPanel === navigation.showNotepadPanel;
    };
    const bringUp = whileAwaited(getState, isStillThere);
    return ({ id, title }) =>
      void bringUp(title || translator.__('ai_notepad_untitled_note'), () => dispatch(open(id)));
  };
