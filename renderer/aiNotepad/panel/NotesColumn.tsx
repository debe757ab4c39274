/*
 * Connects the list column to the store: header, capture bar, upcoming meeting and the list
 * itself. The selection, query and sort order are combined into one set of parameters, which the
 * count, the check for outdated data and the list all share. This component also passes requests
 * between its children, which don't know each other: an action chosen in the header or files
 * dropped on the list are kept in local state until the capture bar reports them as handled.
 */
import { type RefObject, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { formatAcceleratorLabel } from '../../../common/accelerators';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import { listViewChanged } from '../aiNotepadSlice';
import { CaptureBarContainer } from '../capture/CaptureBarContainer';
import { selectRecordMeetingRefusal } from '../capture/recordMeetingRefusal';
import { voiceNoteBlockReason } from '../capture/voiceNoteBlockReason';
import { RecentMeetingsListContainer } from '../list/RecentMeetingsListContainer';
import { selectIsListOutdated, useNotesOfList } from '../list/useListedNotes';
import { modelStateShortLabel } from '../meetingAssistant/readiness/readinessTexts';
import { warmNoteSearch } from '../search/warmNoteSearch';
import { selectZozuriModel } from '../selectors/captureSelectors';
import { selectMeetingsLoading } from '../selectors/meetingSelectors';
import { UpcomingMeetingStripContainer } from '../upcoming/UpcomingMeetingStripContainer';
import type { CaptureAction } from './listHeaderChoices';
import { findNotebook, listParameters, notepadListHeading } from './listParameters';
import { NotepadListHeader } from './NotepadListHeader';

interface NotesColumnProps {
  searchRef: RefObject<HTMLInputElement | null>;
  navCollapsed: boolean;
  onToggleNav: () => void;
  onNewNote: () => void;
}

export function NotesColumn({ searchRef, navCollapsed, onToggleNav, onNewNote }: NotesColumnProps) {
  const dispatch: AppDispatch = useDispatch();
  const selection = useSelector(({ aiNotepad }: RootState) => aiNotepad.listView.selection);
  const query = useSelector(({ aiNotepad }: RootState) => aiNotepad.listView.query);
  const sort = useSelector(({ aiNotepad }: RootState) => aiNotepad.listView.sort);
  const notebooks = useSelector(({ aiNotepad }: RootState) => aiNotepad.notebooks.items);
  const hasMore = useSelector(({ aiNotepad }: RootState) => aiNotepad.meetings.hasMore);
  const isLoading = useSelector(selectMeetingsLoading);
  const hasFailed = useSelector(({ aiNotepad }: RootState) => aiNotepad.meetings.error !== null);
  // Use this same object wherever the list is meant. Otherwise the count in the header could
  // describe a different list from the one shown below it.
  const parameters = listParameters({ selection, query, sort });
  const count = useNotesOfList(parameters).length;
  const isUnread = useSelector((state: RootState) => selectIsListOutdated(state, parameters));
  const isOnline = useSelector(selectIsOnline);
  // This is a translation key and is translated below, whereas the refusal for meetings is passed
  // on as it is.
  const voiceNoteReason = useSelector(voiceNoteBlockReason);
  const recordMeetingRefusal = useSelector(selectRecordMeetingRefusal);
  const model = useSelector(selectZozuriModel);
  // Follows each key press in the search field, while query changes only when a search is
  // committed. The list gets both: the first to filter at once, the second within the parameters.
  const [liveQuery, setLiveQuery] = useState(query);
  // Goes back to null after the capture bar has handled it. Without that, choosing the same action
  // twice in a row would leave the state unchanged, and the second choice would have no effect.
  const [requestedAction, setRequestedAction] = useState<CaptureAction | null>(null);
  // Handed over in the same way as requestedAction: set by the list, used by the capture bar and
  // then reset to null.
  const [droppedFiles, setDroppedFiles] = useState<File[] | null>(null);
  const notebook = findNotebook(selection, notebooks);
  const isTrash = selection.kind === 'view' && selection.key === 'trash';
  // Changes only the query, and leaves the selection and sort order out of the action.
  const search = (text: string) => dispatch(listViewChanged({ query: text }));

  // Moves from the search field to the one row that can be reached with Tab, so the focus lands on
  // the list's current row. The lookup starts at the search field and stays within the column
  // marked by the panel. If there are no rows, the focus stays where it is.
  function focusList(): void {
    const column = searchRef.current?.closest('[data-notes-column]');
    column?.querySelector<HTMLElement>('[data-note-row][tabindex="0"]')?.focus();
  }

  // In the header, firstPagePending also covers a failed request, since a count of 0 would then
  // wrongly say that there are no notes. Loading hides the count only while nothing is there: with
  // 20 notes shown, a refresh in the background keeps the count visible, provided the list isn't
  // outdated.
  return (
    <>
      <NotepadListHeader
        onSearchFocus={() => dispatch(warmNoteSearch())}
        title={notepadListHeading(selection, notebooks)}
        isTrash={isTrash}
        loadedCount={count}
        hasMore={hasMore}
        firstPagePending={isUnread || hasFailed || (isLoading && count === 0)}
        query={query}
        sort={sort}
        navCollapsed={navCollapsed}
        onToggleNav={onToggleNav}
        onQueryChange={search}
        onDraftQueryChange={setLiveQuery}
        onSortChange={(chosen) => dispatch(listViewChanged({ sort: chosen }))}
        onNewNote={onNewNote}
        onCreateAction={setRequestedAction}
        recordDisabledReason={voiceNoteReason && translator.__(voiceNoteReason)}
        recordMeetingDisabledReason={recordMeetingRefusal}
        recordMeetingHint={modelStateShortLabel(model)}
        isOnline={isOnline}
        searchRef={searchRef}
        newNoteKeys={formatAcceleratorLabel('CommandOrControl+N')}
        onLeaveSearch={focusList}
      />
      <CaptureBarContainer
        requestedAction={requestedAction}
        onRequestedActionHandled={() => setRequestedAction(null)}
        notebookId={selection.kind === 'notebook' ? selection.id : null}
        droppedFiles={droppedFiles}
        onDroppedFilesHandled={() => setDroppedFiles(null)}
      />
      {!isTrash && <UpcomingMeetingStripContainer />}
      <RecentMeetingsListContainer
        {...parameters}
        liveQuery={liveQuery}
        onClearSearch={() => search('')}
        onDropFiles={setDroppedFiles}
        dropHint={
          notebook
            ? translateFormat('ai_notepad_drop_to_upload_into', { notebook: notebook.title })
            : translator.__('ai_notepad_drop_to_upload')
        }
      />
    </>
  );
}
