import { forceCloseDatabase } from 'fake-indexeddb';
import { unwrap } from 'idb';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { AppNav } from '../../foundation/session/AppNav';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { Id } from '../../server/endpoints/pathParts';
import { clearRefusalHolds } from '../../server/transport/rateLimit';
import { noteEditorOpened } from '../aiNotepadSlice';
import { loadArtifactsAsync, reloadArtifacts } from '../artifacts/loadArtifacts';
import { regenerateAll } from '../artifacts/regenerate';
import { createBlankNote } from '../capture/typedNotes';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import { loadMeetingsAsync } from '../list/loadMeetingsAsync';
import { selectMeetingById, selectNoteHtml } from '../notepadSelectors';
import { hydrate } from '../notesCache/cacheThunks';
import { isNoteTextLoaded } from '../notesCache/noteInMemory';
import { open as openDb } from '../notesCache/notesStore';
import { drain } from '../outbox/drain';
import { notepadReconnectedAsync } from '../outbox/notepadReconnectedAsync';
import { resolveServerMeetingId } from '../outbox/serverIds';
import type { OutlineBlock } from '../records/artifactRecords';
import { flushNoteOnUnload, saveNote, saveNoteNow, saveNoteSoon } from '../saving/saveNote';
import { scheduleOutlineSave } from '../saving/saveOutline';
import { addTypedChange } from '../saving/startSavingNoteDrafts';

/**
 * Controls the notepad in a simulated window. The app's modules keep their state, so tests load a new copy for each
 * window.
 */

const { dispatch, getState } = store;

let openId: Id | null = null;
/**
 * Text in the simulated editor. Changes from the store replace it, except while the user is composing a word, for
 * example in Japanese.
 */
let surface = '';
let lastKnown = '';
let isComposing = false;
let stopShowing = () => {};

function showNote(): void {
  if (openId === null) return;
  openId = resolveServerMeetingId(openId);
  const note = selectMeetingById(getState(), openId);
  const editor = getState().aiNotepad.noteEditorByMeeting[String(openId)];
  if (isNoteTextLoaded(note) && !editor?.dirty && editor?.lastSaved !== note?.notes_html)
    dispatch(noteEditorOpened({ meetingId: openId, notes: note?.notes_html ?? '' }));
  const html = selectNoteHtml(getState(), openId) ?? '';
  if (html === lastKnown || isComposing) return;
  surface = html;
  lastKnown = html;
}

async function loseDb(): Promise<void> {
  const db = await openDb();
  if (db) forceCloseDatabase(unwrap(db) as never);
}

const token = () => getState().auth.sessionId;

export const notepad = {
  async start(person: { sessionId: string; currentUserId: number; domain: string }): Promise<void> {
    // Closes the database connection that an earlier simulated window has left open.
    await loseDb();
    AppNav.Set('domain', person.domain);
    AppNav.Set('UserID', String(person.currentUserId));
    KV.isServerDown = false;
    clearRefusalHolds();
    dispatch({ type: 'navigation/resetStates' });
    dispatch(authSliceActions.setCredentials({ ...person, isLoggedIn: true }));
    stopShowing = store.subscribe(showNote);
    await dispatch(hydrate());
    void dispatch(drain());
    void dispatch(loadMeetingsAsync(token()));
  },

  /** Signs out. */
  stop(): void {
    stopShowing();
    openId = null;
    endSession();
    dispatch({ type: 'navigation/resetStates' });
  },

  close(): void {
    if (openId !== null && !dispatch(flushNoteOnUnload(openId))) void dispatch(saveNoteNow(openId));
    dispatchEvent(new Event('pagehide'));
    notepad.stop();
  },

  /** Simulates a crash, after which nothing can be stored any more. */
  async kill(): Promise<void> {
    await loseDb();
    notepad.stop();
  },

  async open(id: Id): Promise<void> {
    notepad.leaveNote();
    openId = id;
    lastKnown = '';
    surface = '';
    showNote();
    await dispatch(loadMeetingAsync(token(), id));
    showNote();
  },

  leaveNote(): void {
    if (openId !== null) void dispatch(saveNote(openId));
    isComposing = false;
    openId = null;
  },

  async create(): Promise<void> {
    notepad.leaveNote();
    const made = dispatch(createBlankNote());
    await Promise.race([made, new Promise((resolve) => setTimeout(resolve, 50))]);
    openId = getState().aiNotepad.selectedMeetingId;
    lastKnown = '';
    surface = '';
    showNote();
  },

  /** Simulates typing. Returns false when the text can't be edited, for example because it hasn't been loaded. */
  type(change: (html: string) => string): boolean {
    if (openId === null) return false;
    openId = resolveServerMeetingId(openId);
    const editor = getState().aiNotepad.noteEditorByMeeting[String(openId)];
    if (!editor || selectMeetingById(getState(), openId)?.can_edit === false) return false;
    const base = surface;
    surface = change(base);
    lastKnown = surface;
    dispatch(addTypedChange(openId, base, surface));
    dispatch(saveNoteSoon(openId));
    return true;
  },

  readOutline: (id: Id) => dispatch(loadArtifactsAsync(token(), id)),

  outline: (id: Id): readonly OutlineBlock[] =>
    getState().aiNotepad.artifactsByMeeting[String(id)]?.outline?.blocks ?? [],

  /**
   * Simulates a change of the outline. Returns false when the outline can't be edited, for example because it hasn't
   * been loaded.
   */
  changeOutline(id: Id, change: (blocks: readonly OutlineBlock[]) => OutlineBlock[]): boolean {
    const blocks = notepad.outline(id);
    const isReadOnly = selectMeetingById(getState(), id)?.can_edit === false;
    if (blocks.length === 0 || isReadOnly || getState().navigation.isOnline === false) return false;
    dispatch(scheduleOutlineSave(id, change(blocks)));
    return true;
  },

  startOver: (id: Id) => dispatch(regenerateAll(id)),

  compose(isOn: boolean): void {
    // The user can compose a word, for example in Japanese, only when the note's text is visible.
    isComposing = isOn && openId !== null && lastKnown !== '';
    showNote();
  },

  setOnline(isOnline: boolean): void {
    if ((getState().navigation.isOnline !== false) === isOnline) return;
    dispatch(navigationSliceActions.setOnlineStatus(isOnline));
    if (isOnline) void dispatch(notepadReconnectedAsync());
  },

  /** Handles a push event about a changed note. */
  hear(id: number): void {
    if (!token()) return;
    void dispatch(loadMeetingAsync(token(), id));
    if (getState().aiNotepad.artifactsByMeeting[String(id)]) void dispatch(reloadArtifacts(token(), id));
  },

  openNote: () => openId,
  html: () => surface,
  drain: () => dispatch(drain()),
  state: () => getState().aiNotepad,
};
