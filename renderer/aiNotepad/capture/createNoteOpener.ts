import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { createViewOpener } from '../../navigation/createViewOpener';
import { openNoteInPanel } from '../opening/openNoteInPanel';
import { resolveServerMeetingId } from '../outbox/serverIds';
import type { NotepadMeeting } from '../records/meetingRecords';

export type OpenNote = (meeting: Pick<NotepadMeeting, 'id' | 'title'>) => void;

/**
 * Call this before creating a note, which can take a while. The returned function opens the new note, or shows a toast
 * with an "Open" button if the user is busy with something else by then.
 */
export const createNoteOpener = (): AppThunk<OpenNote> => (dispatch, getState) => {
  const { aiNotepad, navigation } = getState();
  const isStillThere = () => {
    const now = getState();
    // Compares the server IDs, because the open note may have received its server ID meanwhile.
    const isSameNote =
      resolveServerMeetingId(now.aiNotepad.selectedMeetingId ?? '') ===
      resolveServerMeetingId(aiNotepad.selectedMeetingId ?? '');
    return isSameNote && now.navigation.showNotepadPanel === navigation.showNotepadPanel;
  };
  const bringUp = createViewOpener(getState, isStillThere);
  return ({ id, title }) =>
    void bringUp(title || translator.__('ai_notepad_untitled_note'), () => dispatch(openNoteInPanel(id)));
};
