import { SquareCheck, StickyNote } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { afterPaint } from '../../foundation/afterPaint';
import { hasLostFocus } from '../../foundation/controls/hasLostFocus';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingSelected } from '../aiNotepadSlice';
import { MeetingDetailContainer } from '../detail/MeetingDetailContainer';
import { RecordingNoteStateBar } from '../meetingAssistant/liveNote/RecordingNoteStateBar';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import styles from './NotepadPanel.module.css';
import { NotepadWelcomeContainer } from './NotepadWelcomeContainer';

interface NotePaneProps {
  /** True when the open note must not be shown, because the user has switched to the action items. */
  isHidden: boolean;
  /** True when the open note belongs to a recording that is running or hasn't been saved yet. */
  isRecorded: boolean;
  /** True when the list contains action items, not notes. */
  isBesideItems: boolean;
  onOpenNotebook: (id: Id) => void;
  onNewNote: () => void;
}

/** True while the selected note isn't visible yet, because its text is being loaded. */
const selectIsNextNoteLoading = ({ aiNotepad: { selectedMeetingId, shownMeetingId } }: RootState): boolean =>
  selectedMeetingId !== null && String(selectedMeetingId) !== String(shownMeetingId);

/**
 * Called when the user clicks into the text before the selected note has loaded. The note then gets the cursor as soon as
 * it is visible.
 */
const focusWhenLoaded = (): AppThunk => (dispatch, getState) => {
  const { selectedMeetingId: meetingId, selectedOutsideList: outsideList } = getState().aiNotepad;
  if (meetingId !== null) dispatch(meetingSelected({ meetingId, outsideList, focusNote: true, holdForCopy: true }));
};

/** True when the list of all notes is open and empty. */
function selectIsNotepadEmpty({ aiNotepad: { meetings, listView } }: RootState): boolean {
  const { scope, isLoading, error, allIds } = meetings;
  const { selection, query } = listView;
  const isWhole = scope != null && !scope.view && !scope.filter && !scope.notebookId && !scope.q;
  const isAll = selection.kind === 'view' && selection.key === 'all' && !query.trim();
  return isAll && isWhole && !isLoading && !error && allIds.length === 0;
}

/**
 * Moves the keyboard focus to an opened note if the focused element has disappeared, for example a link in a chat that
 * the notepad has replaced.
 */
function useFocusOfOpened() {
  const place = useRef<HTMLElement>(null);
  const openId = useSelector(({ aiNotepad }: RootState) => aiNotepad.selectedMeetingId);
  useEffect(() => {
    if (openId === null) return;
    // `hasLostFocus` makes the browser calculate the layout. Before the first paint, this would delay the note.
    return afterPaint(() => {
      if (hasLostFocus()) place.current?.focus({ preventScroll: true });
    });
  }, [openId]);
  return place;
}

function NoteOrHint({ isHidden, isRecorded, isBesideItems, onOpenNotebook, onNewNote }: NotePaneProps) {
  const isEmpty = useSelector(selectIsNotepadEmpty);
  const hasNote = useSelector((state: RootState) => !isHidden && Boolean(selectShownMeeting(state)));
  if (hasNote)
    return isRecorded && !isBesideItems ? (
      <RecordingNoteStateBar />
    ) : (
      <MeetingDetailContainer onOpenNotebook={onOpenNotebook} />
    );
  if (isEmpty && !isBesideItems) return <NotepadWelcomeContainer onNewNote={onNewNote} />;
  const text = isBesideItems ? 'ai_notepad_action_items_detail_empty' : 'ai_notepad_detail_empty_text';
  return (
    <div className={styles.empty}>
      <ListPlaceholder state="empty" icon={isBesideItems ? SquareCheck : StickyNote} text={translator.__(text)} />
    </div>
  );
}

/** Area next to the list. Shows the open note, or a hint when none is open. */
export function NotePane(props: NotePaneProps) {
  const place = useFocusOfOpened();
  const title = useSelector((state: RootState) => selectShownMeeting(state)?.title);
  const dispatch: AppDispatch = useDispatch();
  // Text and clicks are meant for the selected note. In the previous note, they would change or delete the wrong one.
  const isBlocked = useSelector(selectIsNextNoteLoading);
  return (
    <section
      ref={place}
      className={styles.detail}
      aria-label={title || undefined}
      tabIndex={-1}
      onMouseDown={isBlocked ? () => dispatch(focusWhenLoaded()) : undefined}
    >
      <div className={styles.content} inert={isBlocked}>
        <NoteOrHint {...props} />
      </div>
    </section>
  );
}
