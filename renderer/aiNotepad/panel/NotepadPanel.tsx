/*
 * Lays out the notepad as navigation, a list column and a note pane, and connects them to the
 * store. The selection in aiNotepad.listView decides what the middle shows: notes, action items,
 * or settings in place of both columns. Choices in the navigation go through selectFromNav, which
 * changes the store, and the new selection comes back through the selectors. Only matters of
 * layout, such as the column width and the open dialog, are local state. Nothing but an empty
 * panel appears until the stored view is marked as restored.
 */
import { type CSSProperties, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import { MyActionItemsSurface } from '../actionItems/MyActionItemsSurface';
import { listViewChanged } from '../aiNotepadSlice';
import { createBlankNote } from '../capture/typedNotes';
import { askAiAboutMeeting } from '../chat/aiChatScopeThunks';
import { defaultListView, type ListSelection } from '../list/listViewStorage';
import { NotepadNavigation } from '../navigation/NotepadNavigation';
import { renameNotebookAsync } from '../notebooks/changeNotebook';
import { moveMeetingToNotebookAsync } from '../notebooks/moveMeetingToNotebookAsync';
import { selectIsRecordingNote } from '../selectors/captureSelectors';
import { selectNotebooks, selectNotebooksPending, selectShownMeeting } from '../selectors/meetingSelectors';
import { ListViewPersistence } from './ListViewPersistence';
import { findNotebook } from './listParameters';
import { ModelStatusOverlayContainer } from './ModelStatusOverlayContainer';
import { NotebookDialogs, type NotebookQuestion } from './NotebookDialogs';
import { NotePane } from './NotePane';
import styles from './NotepadPanel.module.css';
import { NotepadSettingsView } from './NotepadSettingsView';
import { NotepadShortcutsDialog } from './NotepadShortcutsDialog';
import { NotepadSidebarResizer } from './NotepadSidebarResizer';
import { NotesColumn } from './NotesColumn';
import { loadSidebarWidth, saveSidebarWidth } from './panelLayout';
import { useNavigationColumn } from './useNavigationColumn';
import { useNotepadCommands } from './useNotepadCommands';

/**
 * Shared by the list column and its resizer, so that the handle refers to the element whose width
 * it changes.
 */
const COLUMN_ID = 'notepad-list-column';

function Notepad() {
  const dispatch: AppDispatch = useDispatch();
  // Gives access to the current state inside a command without subscribing this component to it.
  const { getState } = useStore<RootState>();
  const root = useRef<HTMLDivElement>(null);
  const search = useRef<HTMLInputElement>(null);
  const selection = useSelector(({ aiNotepad }: RootState) => aiNotepad.listView.selection);
  const restored = useSelector(({ aiNotepad }: RootState) => aiNotepad.listView.restored);
  const notebooks = useSelector(selectNotebooks);
  const notebooksPending = useSelector(selectNotebooksPending);
  const isOnline = useSelector(selectIsOnline);
  const isRecorded = useSelector((state: RootState) => selectIsRecordingNote(state, selectShownMeeting(state)?.id));
  // The function is passed without being called, so React reads the stored width on the first
  // render only. Dragging changes just this state; the width is saved when the drag ends.
  const [width, setWidth] = useState(loadSidebarWidth);
  // Holds the notebook dialog to show along with the notebook it concerns, or null if there is
  // none.
  const [question, setQuestion] = useState<NotebookQuestion | null>(null);
  const [hasShortcuts, setShortcuts] = useState(false);
  /** True when the open note was opened from the action items. Both are then visible next to each other. */
  const [openedFromItems, setOpenedFromItems] = useState(false);
  const nav = useNavigationColumn(root);
  // Runs once per mount, and doesn't wait for the view to be restored.
  useEffect(() => trackAnalyticsEvent({ event: 'notepad_panel_opened', source: 'nav' }), []);

  // Each change of selection also clears the search, so that text typed for one list doesn't
  // filter the next. It hides a note that was opened from the action items as well, and uncovers
  // the list if the navigation lies over it.
  function selectFromNav(next: ListSelection): void {
    dispatch(listViewChanged({ selection: next, query: '' }));
    setOpenedFromItems(false);
    nav.closeOverlay();
  }
  const isSurface = selection.kind === 'surface';
  // Waits for both the restored view and the loaded notebooks. Without the check for loaded, a
  // restored notebook selection would look deleted while the items are still empty, and the effect
  // below would throw it away at each start.
  const isGone =
    restored && notebooks.loaded && selection.kind === 'notebook' && !findNotebook(selection, notebooks.items);
  useEffect(() => {
    // Shows the default list if the selected notebook was deleted, or is no longer shared with the user.
    if (isGone) dispatch(listViewChanged({ selection: defaultListView.selection, query: '' }));
  }, [dispatch, isGone]);

  // Action items and settings aren't lists of notes, so the default list is shown first. The
  // selection read afterwards is still the one from this render: for a surface the note gets no
  // notebook, and for a notebook it gets that notebook's id.
  function newNote(): void {
    if (isSurface) selectFromNav(defaultListView.selection);
    void dispatch(createBlankNote(selection.kind === 'notebook' ? { notebookId: selection.id } : {}));
  }
  // Reads the shown note when the command runs. Returns false without dispatching if no note is
  // shown or if that note is being recorded.
  function askAiAboutNote(): boolean {
    const note = selectShownMeeting(getState());
    return Boolean(note && !isRecorded && dispatch(askAiAboutMeeting(note.id)));
  }
  // Returns false if the search field isn't mounted, as on the action items and settings surfaces.
  // Selecting the text lets the user replace an earlier search by typing.
  function focusSearch(): boolean {
    search.current?.focus();
    search.current?.select();
    return search.current !== null;
  }
  // This and the other hooks must stay above the early return for a view that isn't restored,
  // because React needs the same hooks in the same order on each render.
  useNotepadCommands(root, {
    newNote,
    askAi: askAiAboutNote,
    focusSearch,
    showShortcuts: () => setShortcuts(true),
    find() {
      // If the field is there, the current list is kept. Otherwise the default list is opened, and
      // the focus waits for the next frame because the field isn't mounted yet when the selection
      // is dispatched.
      if (focusSearch()) return;
      selectFromNav(defaultListView.selection);
      requestAnimationFrame(focusSearch);
    },
  });

  function leaveOverlay(event: KeyboardEvent): void {
    // Does nothing if a menu or a field in the navigation has already handled Escape.
    if (!nav.isOverlay || event.key !== 'Escape' || event.defaultPrevented) return;
    // Marks the key as handled, so that handlers further out can make the same check for
    // defaultPrevented.
    event.preventDefault();
    nav.toggle();
  }

  // Shows an empty panel until the user's last view has been restored.
  if (!restored) return <div ref={root} className={styles.panel} data-testid="notepad-panel" />;

  const openNotebook = (id: string | number) => selectFromNav({ kind: 'notebook', id });
  // Settings are one kind of surface. The layout below treats each other surface as the action
  // items.
  const isSettings = isSurface && selection.key === 'settings';
  return (
    <div
      ref={root}
      className={styles.panel}
      style={{ '--notepad-list-width': `${width}px` } as CSSProperties}
      data-testid="notepad-panel"
    >
      {nav.isShown && (
        // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes the navigation when it covers the list
        <div className={nav.isOverlay ? styles.overlay : styles.navigation} onKeyDown={leaveOverlay}>
          <NotepadNavigation
            selection={selection}
            notebooks={notebooks.items}
            notebooksPending={notebooksPending}
            canCreateNotebook={isOnline}
            canEditNotebooks={isOnline}
            onSelect={selectFromNav}
            onCollapse={nav.toggle}
            onNewNotebook={() => setQuestion({ kind: 'new' })}
            onRenameNotebook={(id, title) => void dispatch(renameNotebookAsync(id, title))}
            onDeleteNotebook={(notebook) => setQuestion({ kind: 'delete', notebook })}
            onShareNotebook={(notebook) => setQuestion({ kind: 'share', notebook })}
            onLeaveNotebook={(notebook) => setQuestion({ kind: 'leave', notebook })}
            onNewNoteInNotebook={(id) => {
              // The notebook is opened first, so that the list shows where the note will be. Its
              // id is also passed to createBlankNote directly, because the selection in this
              // render is still the previous one.
              openNotebook(id);
              void dispatch(createBlankNote({ notebookId: id }));
            }}
            onDropNote={(noteId, notebookId) => void dispatch(moveMeetingToNotebookAsync(noteId, notebookId))}
          />
        </div>
      )}
      {nav.isShown && nav.isOverlay && <div className={styles.veil} aria-hidden="true" onClick={nav.toggle} />}
      {isSettings ? (
        <NotepadSettingsView onShowNav={nav.isShown ? undefined : nav.toggle} />
      ) : (
        <>
          {/* The overlay shows the state of the transcription model. While the recording's note is open, that note shows it instead. */}
          {!isSurface && !isRecorded && <ModelStatusOverlayContainer />}
          <div id={COLUMN_ID} className={styles.list} data-notes-column>
            {isSurface ? (
              <MyActionItemsSurface
                onShowNav={nav.isShown ? undefined : nav.toggle}
                onAfterNavigateToMeeting={() => setOpenedFromItems(true)}
              />
            ) : (
              <NotesColumn
                searchRef={search}
                navCollapsed={!nav.isShown}
                onToggleNav={nav.toggle}
                onNewNote={newNote}
              />
            )}
          </div>
          <NotepadSidebarResizer
            controls={COLUMN_ID}
            width={width}
            onResize={setWidth}
            onResizeEnd={saveSidebarWidth}
          />
          <NotePane
            isHidden={isSurface && !openedFromItems}
            isRecorded={isRecorded}
            isBesideItems={isSurface}
            onOpenNotebook={openNotebook}
            onNewNote={newNote}
          />
        </>
      )}
      <NotebookDialogs question={question} onAsk={setQuestion} onCreated={({ id }) => openNotebook(id)} />
      <NotepadShortcutsDialog isOpen={hasShortcuts} onClose={() => setShortcuts(false)} />
    </div>
  );
}

/**
 * ListViewPersistence is placed next to Notepad and not inside it, so it is mounted even while
 * Notepad returns early with an empty panel.
 */
export function NotepadPanel() {
  return (
    <>
      <ListViewPersistence />
      <Notepad />
    </>
  );
}
