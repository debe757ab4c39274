import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteDraftChanged } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { findSavedRecording, unloadSavedRecordings, updateSavedRecording } from '../recording/savedRecordings';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import type { NoteEditorState } from '../state/editingState';
import {
  activeEntry,
  clearActiveEntries,
  discardActiveEntry,
  type PendingEntry,
  rekeyActiveEntry,
  saveActiveEntry,
  takeActiveEntry,
} from './activeEntries';
import { mergeNoteTexts } from './mergeNoteTexts';
import { currentOutage, followOutages } from './outages';

/**
 * Milliseconds between typing and storing the text on this device. Storing a long note more often would slow down
 * typing.
 */
const KEEP_AFTER_MS = 500;

/**
 * Text that is being sent, keyed by note ID. The next change starts from this text, even if the server hasn't confirmed
 * it yet.
 */
const handedOver = new Map<string, string>();

/**
 * True for the note of a recording until the server has the recording. Until then, the note's text is stored and sent
 * together with the recording.
 */
export const isRecordedNote = (id: Id): boolean => findSavedRecording(id) !== null;

/** Returns a note's text as it was before the change that the user is typing now. */
function baseOfDraft(key: string, { lastSaved }: NoteEditorState): string {
  const entry = activeEntry(key);
  return (entry?.kind === 'note_save' ? entry.payload.base : handedOver.get(key)) ?? lastSaved ?? '';
}

export const newEntry = (userId: string, meetingId: Id, title?: string | null) => ({
  userId,
  meetingId,
  title: title ?? undefined,
  idempotencyKey: newIdempotencyKey(),
  queuedAt: Date.now(),
  attempts: 0,
  lastAttemptAt: null,
});

const saveNoteDraft =
  (key: string): AppThunk =>
  (_dispatch, getState) => {
    const state = getState();
    const editor = state.aiNotepad.noteEditorByMeeting[key];
    const html = editor?.draft;
    const userId = currentNotesUserId(state);
    if (!editor || html == null || !userId) return;
    if (isRecordedNote(key)) {
      updateSavedRecording(key, { html });
      return;
    }
    const known = activeEntry(key);
    const base = baseOfDraft(key, editor);
    if (!known && (!editor.dirty || html === base)) return;
    const offlineSince = currentOutage();
    const payload = { base, html, offline: offlineSince !== null, offlineSince, sent: false };
    saveActiveEntry(key, {
      ...(known ?? newEntry(userId, key, selectMeetingById(state, key)?.title ?? changedNotes.get(key))),
      kind: 'note_save',
      payload,
    });
  };

/** Stores the text that is being typed in a section on this device, until it is saved or cancelled. */
const saveSectionDraft =
  (key: string): AppThunk =>
  (_dispatch, getState) => {
    const state = getState();
    const userId = currentNotesUserId(state);
    const { draft = null, base } = state.aiNotepad.sectionEditByKey[key] ?? {};
    if (!userId) return;
    if (draft === null) {
      void discardActiveEntry(key);
      return;
    }
    const [meetingId = '', section = ''] = key.split(':');
    const known = activeEntry(key) ?? newEntry(userId, meetingId);
    saveActiveEntry(key, { ...known, kind: 'section_draft', payload: { section, draft, base } });
  };

/**
 * Titles of the notes whose text isn't stored yet, keyed by note ID. If a note is deleted before its text is stored,
 * its title is only known here.
 */
const changedNotes = new Map<string, string | null | undefined>();
const changedSections = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Stores on this device everything that was typed since the last call. */
export const saveTypedNotes = (): AppThunk => (dispatch) => {
  clearTimeout(timer);
  timer = undefined;
  for (const key of changedNotes.keys()) dispatch(saveNoteDraft(key));
  for (const key of changedSections) dispatch(saveSectionDraft(key));
  changedNotes.clear();
  changedSections.clear();
};

/** Returns the text that was typed in a note, so that it can be sent. Null when there is nothing new. */
export const takeUnsentNote =
  (meetingId: Id): AppThunk<Promise<PendingEntry | null>> =>
  async (dispatch) => {
    const key = String(meetingId);
    dispatch(saveNoteDraft(key));
    const entry = activeEntry(key);
    if (entry?.kind === 'note_save') handedOver.set(key, entry.payload.html);
    return takeActiveEntry(key);
  };

/**
 * Called when a closing page sends a note's text without waiting for the response. After the next start, the app checks
 * whether the server has received the text.
 */
export function markTried(meetingId: Id): void {
  const entry = activeEntry(String(meetingId));
  if (entry?.kind === 'note_save')
    saveActiveEntry(String(meetingId), { ...entry, payload: { ...entry.payload, isTried: true } });
}

/** Returns the text of a note that is being sent. Undefined when nothing is being sent. */
export const textBeingSent = (meetingId: Id): string | undefined => handedOver.get(String(meetingId));

/** Called when `html` is no longer being sent. Does nothing if newer text is being sent. */
export function clearTextBeingSent(meetingId: Id, html: string): void {
  if (textBeingSent(meetingId) === html) handedOver.delete(String(meetingId));
}

/** Shows the server's text in a note's editor, merged with what the user has typed and not saved yet. */
export const mergeIntoDraft =
  (meetingId: Id, text: string): AppThunk =>
  (dispatch, getState) => {
    const key = String(meetingId);
    const editor = getState().aiNotepad.noteEditorByMeeting[key];
    if (!editor || editor.draft === null) return;
    const { draft } = editor;
    const joined = editor.dirty ? mergeNoteTexts(baseOfDraft(key, editor), draft, text) : text;
    const entry = activeEntry(key);
    if (entry?.kind === 'note_save')
      saveActiveEntry(key, { ...entry, payload: { ...entry.payload, base: text, html: joined } });
    if (joined !== draft) dispatch(noteDraftChanged({ meetingId: key, draft: joined }));
  };

/**
 * Adds the user's change from `base` to `html` to a note's draft. The draft may already contain a colleague's text that
 * the editor doesn't show yet.
 */
export const addTypedChange =
  (given: Id, base: string, html: string): AppThunk =>
  (dispatch, getState) => {
    const editors = getState().aiNotepad.noteEditorByMeeting;
    // A new note gets another ID when the server has saved it. The editor may still report text under the old ID.
    const meetingId = editors[String(given)] ? given : resolveServerMeetingId(given);
    const { draft } = editors[String(meetingId)] ?? {};
    dispatch(noteDraftChanged({ meetingId, draft: mergeNoteTexts(base, html, draft ?? base) }));
  };

/** Called when a note has received its ID from the server. Moves its unsent text to this ID. */
export function moveDraftToServerId(from: Id, to: Id): void {
  rekeyActiveEntry(from, to);
  const html = textBeingSent(from);
  if (html !== undefined) handedOver.set(String(to), html);
  handedOver.delete(String(from));
}

/**
 * Called when the editor shows a colleague's change. If the user has undone their own change before, only the colleague's
 * text is left. Otherwise, it would later be sent as the user's text, and overwrite what the colleague does meanwhile.
 */
function forgetUndoneChange(key: string, before?: NoteEditorState, now?: NoteEditorState): void {
  const entry = activeEntry(key);
  const html = now?.draft;
  if (entry?.kind !== 'note_save' || html == null || now?.dirty || before?.dirty !== false) return;
  if (before.draft === entry.payload.base)
    saveActiveEntry(key, { ...entry, payload: { ...entry.payload, base: html, html } });
}

type Drafts = Readonly<Record<string, { draft: unknown }>>;
const changedKeys = (now: Drafts, before: Drafts): string[] =>
  now === before ? [] : Object.keys({ ...before, ...now }).filter((key) => now[key]?.draft !== before[key]?.draft);

let stopFollowing: (() => void) | null = null;

/** Starts to store on this device everything that the user types in notes and their sections. */
export function startSavingNoteDrafts(): void {
  if (stopFollowing) return;
  const { dispatch, getState, subscribe } = lateBound.getStore();
  let before = getState().aiNotepad;
  const writeNow = () => dispatch(saveTypedNotes());
  const unsubscribe = subscribe(() => {
    followOutages(getState().navigation.isOnline !== false);
    const now = getState().aiNotepad;
    const earlier = before;
    before = now;
    const notes = changedKeys(now.noteEditorByMeeting, earlier.noteEditorByMeeting);
    const sections = changedKeys(now.sectionEditByKey, earlier.sectionEditByKey);
    if (notes.length + sections.length === 0) return;
    for (const key of notes) forgetUndoneChange(key, earlier.noteEditorByMeeting[key], now.noteEditorByMeeting[key]);
    for (const key of notes) changedNotes.set(key, now.meetings.byId.get(key)?.title ?? changedNotes.get(key));
    for (const key of sections) changedSections.add(key);
    // Deletes the stored text of a section at once when the user has saved or discarded it. Otherwise, it would return if
    // the window is closed right afterwards.
    if (sections.some((key) => (now.sectionEditByKey[key]?.draft ?? null) === null)) writeNow();
    else timer ??= setTimeout(writeNow, KEEP_AFTER_MS);
  });
  addEventListener('pagehide', writeNow);
  stopFollowing = () => {
    removeEventListener('pagehide', writeNow);
    unsubscribe();
  };
}

atSessionEnd(() => {
  if (stopFollowing) lateBound.getStore().dispatch(saveTypedNotes());
  stopFollowing?.();
  stopFollowing = null;
  clearTimeout(timer);
  timer = undefined;
  for (const each of [changedNotes, changedSections, handedOver]) each.clear();
  clearActiveEntries();
  unloadSavedRecordings();
});
