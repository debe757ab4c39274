import { SquareCheck, StickyNote } from 'lucide-react';
import { useSelector } from 'react-redux';
import { ListFace } from '../../foundation/controls/ListFace';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { MeetingDetailContainer } from '../detail/MeetingDetailContainer';
import { RecordingNoteStateBar } from '../meetingAssistant/liveNote/RecordingNoteStateBar';
import type { NotepadMeeting } from '../records/meetingRecords';
import { NotepadWelcomeContainer } from '../upcoming/NotepadWelcomeContainer';
import styles from './NotepadPanel.module.css';

interface NotePlaceProps {
  note: NotepadMeeting | null;
  /** The note that a meeting is being recorded into. */
  isRecorded: boolean;
  /** The person's action items are listed, not notes. */
  isBesideItems: boolean;
  onOpenNotebook: (id: Id) => void;
  onNewNote: () => void;
}

/** The person has no notes at all: the list was read whole and is empty. */
function selectIsNotepadEmpty({ aiNotepad: { meetings, listView } }: RootState): boolean {
  const { scope, isLoading, error, allIds } = meetings;
  const { selection, query } = listView;
  const isWhole = scope != null && !scope.view && !scope.filter && !scope.notebookId && !scope.q;
  const isAll = selection.kind === 'view' && selection.key === 'all' && !query.trim();
  return isAll && isWhole && !isLoading && !error && allIds.length === 0;
}

/** Beside the list: the open note, or what there is to say without one. */
export function NotePlace({ note, isRecorded, isBesideItems, onOpenNotebook, onNewNote }: NotePlaceProps) {
  const isEmpty = useSelector(selectIsNotepadEmpty);
  if (note)
    return isRecorded && !isBesideItems ? (
      <RecordingNoteStateBar />
    ) : (
      <MeetingDetailContainer onOpenNotebook={onOpenNotebook} />
    );
  if (isEmpty && !isBesideItems) return <NotepadWelcomeContainer onNewNote={onNewNote} />;
  const text = isBesideItems ? 'ai_notepad_action_items_detail_empty' : 'ai_notepad_detail_empty_text';
  return (
    <div className={styles.empty}>
      <ListFace state="empty" icon={isBesideItems ? SquareCheck : StickyNote} text={translator.__(text)} />
    </div>
  );
}
