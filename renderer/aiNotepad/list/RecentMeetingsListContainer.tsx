/*
 * Connects the note list to the Redux store. A change of view, filter, notebook, search, sort or
 * session loads page 1 again, and the list component asks for further pages through the same
 * callback. Actions from the context menu and from the rows end in shared local functions. These
 * either dispatch a thunk at once or set local state that opens a dialog or the rename field.
 */
import { useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { useLast } from '../../foundation/controls/useLast';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { AppNav } from '../../foundation/session/AppNav';
import { useIsReachable } from '../../foundation/session/useIsReachable';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import { loadActionItemsAsync } from '../actionItems/loadActionItems';
import { meetingsSortedForDisplay } from '../aiNotepadSlice';
import { loadArtifactsAsync } from '../artifacts/loadArtifacts';
import { copyNoteLink } from '../links/noteLinks';
import type { MenuAnchor } from '../navigation/menuAnchors';
import { NotepadContextMenu } from '../navigation/NotepadContextMenu';
import { moveMeetingToNotebookAsync } from '../notebooks/moveMeetingToNotebookAsync';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { openInOwnWindow } from '../noteWindow/openInOwnWindow';
import { readAhead } from '../opening/readAhead';
import type { NotepadMeeting } from '../records/meetingRecords';
import { isMeetingPinned, selectMeetingList } from '../selectors/meetingSelectors';
import { SendToChatModal } from '../sendToChat/SendToChatModal';
import { sameListScope } from '../state/listScope';
import { areSorted } from '../state/sortMeetingIds';
import { renameMeetingAsync, setMeetingPinnedAsync } from './changeMeeting';
import { DeleteNoteConfirm } from './DeleteNoteConfirm';
import { deleteMeetingAsync, restoreMeetingAsync } from './deleteMeetingAsync';
import type { ListSort } from './listViewStorage';
import { loadMeetingsAsync } from './loadMeetingsAsync';
import { MoveToNotebookModal } from './MoveToNotebookModal';
import { canDeleteNote, type NoteMenuAction, noteMenuItems } from './noteMenuItems';
import { RecentMeetingsList } from './RecentMeetingsList';
import { showMeetingAsync } from './showMeetingAsync';
import { useListedNotes } from './useListedNotes';

/** Sorts the list at once, before the server has responded. */
const sortShown =
  (sort: ListSort): AppThunk =>
  (dispatch, getState) => {
    // Skips the dispatch when the notes are already in this order, so mounting the list doesn't
    // change the store needlessly.
    if (!areSorted(selectMeetingList(getState()), sort)) dispatch(meetingsSortedForDisplay({ sort }));
  };

interface RecentMeetingsListContainerProps {
  view?: string;
  filter?: string;
  notebookId?: Id;
  /** Search text for the server. While the user is typing, `liveQuery` contains the newer text. */
  q?: string;
  sort: ListSort;
  liveQuery?: string;
  onClearSearch: () => void;
  onDropFiles: (files: File[]) => void;
  dropHint?: string;
}

const PAGE_SIZE = 20;

/** Ignores an error that the action has already shown to the user. */
const told = () => undefined;

function NotesList(props: RecentMeetingsListContainerProps) {
  const { view, filter, notebookId, q, sort, liveQuery, onClearSearch, onDropFiles, dropHint } = props;
  const dispatch: AppDispatch = useDispatch();
  // The selector builds a new object on each call. Without `shallowEqual`, every store change
  // would render the whole list again.
  const { isLoading, error, hasMore, page, selectedId } = useSelector(
    ({ aiNotepad: { meetings, selectedMeetingId } }: RootState) => ({
      isLoading: meetings.isLoading,
      error: meetings.error,
      hasMore: meetings.hasMore,
      page: meetings.page,
      selectedId: selectedMeetingId,
    }),
    shallowEqual,
  );
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  // `isOnline` limits what the user can do with a note and when loading is indicated.
  // `isReachable` decides whether an error may replace the rows and whether further pages load.
  const isOnline = useSelector(selectIsOnline);
  const isReachable = useIsReachable();
  const notebooks = useSelector(({ aiNotepad }: RootState) => aiNotepad.notebooks.items);
  // Notes whose deletion or restoring is still in progress. The thunks in `deleteMeetingAsync.ts`
  // add and remove them.
  const leavingIds = useSelector(({ aiNotepad }: RootState) => aiNotepad.leavingNotes);
  const [menu, setMenu] = useState<{ note: NotepadMeeting; anchor: MenuAnchor } | null>(null);
  const [renamingId, setRenamingId] = useState<Id | null>(null);
  // The note for which the user is choosing a notebook. It hasn't been moved yet, and null closes
  // the dialog.
  const [moved, setMoved] = useState<NotepadMeeting | null>(null);
  // The note that the Send dialog is open for. Nothing has been sent at this point.
  const [sentId, setSentId] = useState<Id | null>(null);
  // The note whose deletion awaits confirmation, not one that is already deleted.
  const [deletedId, setDeletedId] = useState<Id | null>(null);
  const isTrash = view === 'trash';

  // The identity of this callback changes with the list scope and the session. The effect below
  // relies on that to load page 1 again, so each value used here must stay in the dependencies.
  const loadMeetings = useCallback(
    (wanted: number) => {
      // Without a session nothing is requested. Once there is a session ID, the callback changes
      // and the effect runs again.
      if (!sessionId) return;
      // Uses `q` and not the text being typed, so a keystroke alone doesn't cause a request.
      const scope = { view, filter, notebookId, q, sort };
      void dispatch(loadMeetingsAsync(sessionId, { ...scope, page: wanted, perPage: PAGE_SIZE }));
    },
    [dispatch, sessionId, view, filter, notebookId, q, sort],
  );
  useEffect(() => loadMeetings(1), [loadMeetings]);
  useRetryAfterOutage(() => loadMeetings(1));
  // A layout effect runs before the browser paints, so a new sort order doesn't first show a frame
  // in the old order.
  useLayoutEffect(() => {
    dispatch(sortShown(sort));
  }, [dispatch, sort]);

  // `??` lets an empty `liveQuery` win over `q`. With `q` "plan" and `liveQuery` "", the query is
  // "", so a cleared search field takes effect at once. With `||`, "plan" would come back until
  // `q` had caught up.
  const query = (liveQuery ?? q ?? '').trim();
  // False while the store still contains the results of another list, search or order. The next page of those results
  // must not be loaded into this list.
  const isListed = useSelector(({ aiNotepad }: RootState) =>
    sameListScope(aiNotepad.meetings.scope ?? {}, { view, filter, notebookId, q: query, sort }),
  );
  const { rows, pending, isUnread } = useListedNotes(query, { view, filter, notebookId }, sort);
  // `q` is left out when the query is empty, because spreading an empty string adds no keys.
  const emptyScope = useMemo(
    () => ({ view, filter, inNotebook: notebookId !== undefined, isUnread, ...(query && { q: query }) }),
    [view, filter, notebookId, query, isUnread],
  );

  const select = useCallback((id: Id) => void dispatch(showMeetingAsync(sessionId, id)), [dispatch, sessionId]);
  const openMenu = useCallback((note: NotepadMeeting, anchor: MenuAnchor) => setMenu({ note, anchor }), []);
  const cancelRename = useCallback(() => setRenamingId(null), []);
  const commitRename = useCallback(
    (note: NotepadMeeting, title: string) => {
      // The field closes before the server responds. `renameMeetingAsync` shows the new title at
      // once, and on failure it restores the old one, shows a message and resolves to false, so no
      // `catch` is needed here.
      setRenamingId(null);
      void dispatch(renameMeetingAsync(note.id, title));
    },
    [dispatch],
  );

  function rename(note: NotepadMeeting): void {
    // A missing `can_edit` counts as permission; only an explicit false forbids renaming. Notes
    // with a local ID are excluded because `renameMeetingAsync` ignores them.
    const canRename = note.can_edit !== false && !note.deleted_at && isOnline && !isLocalNoteId(note.id);
    if (canRename) setRenamingId(note.id);
  }

  function remove(note: NotepadMeeting): void {
    // The rows call this function directly, without going through the menu, so the permission must
    // be checked here too.
    if (!canDeleteNote(note)) return;
    // Without the server, a deletion can't be undone, so the user must confirm it.
    if (!isOnline || isLocalNoteId(note.id)) setDeletedId(note.id);
    else void dispatch(deleteMeetingAsync(note.id)).catch(told);
  }

  // The `Record` type requires a handler for each menu action, so a new action without one doesn't
  // compile. The menu items below find their handler by `key`.
  const actions: Record<NoteMenuAction, (note: NotepadMeeting) => void> = {
    open: ({ id }) => select(id),
    window: openInOwnWindow,
    rename,
    move: setMoved,
    // Sends the opposite of the current state: a pinned note sends false. The thunk rejects after
    // undoing the change and showing a message, hence the `catch`.
    pin: (note) => void dispatch(setMeetingPinnedAsync(note.id, !isMeetingPinned(note))).catch(told),
    send({ id, has_ai_lifecycle }) {
      // Loads the parts of the note that the Send dialog shows.
      if (sessionId && has_ai_lifecycle !== false) {
        void dispatch(loadArtifactsAsync(sessionId, id));
        void dispatch(loadActionItemsAsync(sessionId, id));
      }
      // Doesn't wait for the two requests, so the dialog opens immediately.
      setSentId(id);
    },
    copy_link: ({ id }) => void dispatch(copyNoteLink(id)),
    delete: remove,
    restore: ({ id }) => void dispatch(restoreMeetingAsync(id)).catch(told),
  };
  const shownMenu = useLast(menu);
  const menuItems = shownMenu
    ? noteMenuItems(shownMenu.note, { isOnline, isDesktop: isDesktopBuild }).map((item) => ({
        ...item,
        onSelect: () => actions[item.key](shownMenu.note),
      }))
    : [];

  return (
    <>
      <RecentMeetingsList
        meetings={rows}
        isLoading={isLoading || (isUnread && isOnline && !error)}
        // During an outage, the list shows the notes on this device instead of an error, because the outage is shown
        // elsewhere.
        error={isReachable || rows.length === 0 ? error : null}
        // No further pages are loaded while offline, because each request would fail at once and start the next one.
        hasMore={hasMore && isListed && isReachable}
        page={page}
        selectedId={selectedId}
        place={[view, filter, notebookId].join(' ')}
        emptyScope={emptyScope}
        searchQuery={query}
        searchPending={pending && isOnline && !error}
        sort={sort}
        rowsDraggable={!isTrash && isOnline}
        renamingId={renamingId}
        leavingIds={leavingIds}
        menuNoteId={menu?.note.id ?? null}
        movedNoteId={moved?.id ?? null}
        dropHint={dropHint}
        loadMeetings={loadMeetings}
        onSelectMeeting={select}
        onClearSearch={onClearSearch}
        onRowContextMenu={openMenu}
        onDeleteRow={remove}
        onRenameRow={rename}
        onRenameCommit={commitRename}
        onRenameCancel={cancelRename}
        onReadAhead={(ids) => dispatch(readAhead(ids))}
        onDropFiles={isTrash ? undefined : onDropFiles}
      />
      <NotepadContextMenu
        anchor={menu?.anchor ?? null}
        items={menuItems}
        label={translator.__('ai_notepad_note_menu_label')}
        onClose={() => setMenu(null)}
      />
      <MoveToNotebookModal
        isOpen={moved !== null}
        noteTitle={moved?.title}
        notebooks={notebooks}
        currentId={moved?.notebook_id ?? moved?.notebook?.id ?? null}
        onMove={(notebook) => {
          // This only schedules the next render. `moved` keeps its value within this handler, so
          // the following line still has the note.
          setMoved(null);
          if (moved) void dispatch(moveMeetingToNotebookAsync(moved.id, notebook));
        }}
        onCancel={() => setMoved(null)}
      />
      {sentId !== null && <SendToChatModal meetingId={sentId} isOpen onClose={() => setSentId(null)} />}
      <DeleteNoteConfirm meetingId={deletedId} onClose={() => setDeletedId(null)} />
    </>
  );
}

export function RecentMeetingsListContainer(props: RecentMeetingsListContainerProps) {
  // The check sits outside `NotesList` because hooks can't be called conditionally. When it fails,
  // none of the selectors, effects or requests above run.
  return AppNav.Get().useAiNotepad ? <NotesList {...props} /> : null;
}
