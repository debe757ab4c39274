import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteDraftChanged } from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { changeKeptRecording, keptRecording, releaseKeptRecordings } from '../recording/keptRecordings';
import { newIdempotencyKey } from '../service/newIdempotencyKey';
import type { NoteEditorState } from '../state/editingState';
import {
  dropGrowing,
  forgetGrowing,
  growingEntry,
  type HandedEntry,
  handOver,
  keepGrowing,
  renameGrowing,
} from './growingEntries';
import { joinNoteTexts } from './joinNoteTexts';

/**
 * Milliseconds between typing and storing. A crash loses the text of this time, but storing a long note more often
 * would slow down typing.
 */
const KEEP_AFTER_MS = 500;

/**
 * The text of each note that was last handed over for sending. Newer changes start from it, and not from the text that
 * the server is known to have.
 */
const handedOver = new Map<string, string>();

/**
 * True for the note of a recording, which is sent together with the recording. Still true when the next recording has
 * begun.
 */
export const isRecordedNote = (id: Id): boolean => keptRecording(id) !== null;

/** Returns the text from which the changes in a note's editor started. */
function baseOfDraft(key: string, { lastSaved }: NoteEditorState): string {
  const entry = growingEntry(key);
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

/** Stores the text in a note's editor on this device. */
const keepNoteDraft =
  (key: string): AppThunk =>
  (_dispatch, getState) => {
    const state = getState();
    const editor = state.aiNotepad.noteEditorByMeeting[key];
    const html = editor?.draft;
    const userId = currentNotesUserId(state);
    if (!editor || html == null || !userId) return;
    if (isRecordedNote(key)) {
      changeKeptRecording(key, { html });
      return;
    }
    const known = growingEntry(key);
    const base = baseOfDraft(key, editor);
    if (!known && (!editor.dirty || html === base)) return;
    const payload = { base, html, offline: state.navigation.isOnline === false, sent: false };
    keepGrowing(key, {
      ...(known ?? newEntry(userId, key, selectMeetingById(state, key)?.title ?? changedNotes.get(key))),
      kind: 'note_save',
      payload,
    });
  };

/** Stores the text that is being typed in a section on this device, until it is saved or cancelled. */
const keepSectionDraft =
  (key: string): AppThunk =>
  (_dispatch, getState) => {
    const state = getState();
    const userId = currentNotesUserId(state);
    const { draft = null, base } = state.aiNotepad.sectionEditByKey[key] ?? {};
    if (!userId) return;
    if (draft === null) {
      void dropGrowing(key);
      return;
    }
    const [meetingId = '', section = ''] = key.split(':');
    const known = growingEntry(key) ?? newEntry(userId, meetingId);
    keepGrowing(key, { ...known, kind: 'section_draft', payload: { section, draft, base } });
  };

/** Titles of the changed notes. A note may have disappeared before its text is stored. */
const changedNotes = new Map<string, string | null | undefined>();
const changedSections = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Stores everything that was typed since the last time. */
export const keepTyped = (): AppThunk => (dispatch) => {
  clearTimeout(timer);
  timer = undefined;
  for (const key of changedNotes.keys()) dispatch(keepNoteDraft(key));
  for (const key of changedSections) dispatch(keepSectionDraft(key));
  changedNotes.clear();
  changedSections.clear();
};

/** Hands over the text typed in a note, so that it can be sent. Null when there is nothing new. */
export const handOverNote =
  (meetingId: Id): AppThunk<Promise<HandedEntry | null>> =>
  async (dispatch) => {
    const key = String(meetingId);
    dispatch(keepNoteDraft(key));
    const entry = growingEntry(key);
    if (entry?.kind === 'note_save') handedOver.set(key, entry.payload.html);
    return handOver(key);
  };

/** Records that the text was sent without the outbox. The server may already have it when the next page checks. */
export function markTried(meetingId: Id): void {
  const entry = growingEntry(String(meetingId));
  if (entry?.kind === 'note_save')
    keepGrowing(String(meetingId), { ...entry, payload: { ...entry.payload, isTried: true } });
}

/** Returns the text that a note's editor has last handed over, until the server has it. */
export const textHandedOver = (meetingId: Id): string | undefined => handedOver.get(String(meetingId));

/** From now on, changes in the note's editor start from the server's text. */
export function forgetHandedOver(meetingId: Id, html: string): void {
  if (textHandedOver(meetingId) === html) handedOver.delete(String(meetingId));
}

/** Merges the server's text into a note's editor. Anything typed since stays. */
export const layIntoDraft =
  (meetingId: Id, text: string): AppThunk =>
  (dispatch, getState) => {
    const key = String(meetingId);
    const editor = getState().aiNotepad.noteEditorByMeeting[key];
    if (!editor || editor.draft === null) return;
    const { draft } = editor;
    const joined = editor.dirty ? joinNoteTexts(baseOfDraft(key, editor), draft, text) : text;
    const entry = growingEntry(key);
    if (entry?.kind === 'note_save')
      keepGrowing(key, { ...entry, payload: { ...entry.payload, base: text, html: joined } });
    if (joined !== draft) dispatch(noteDraftChanged({ meetingId: key, draft: joined }));
  };

/**
 * Updates the draft of a note with text from an editor that showed `base` before. The draft may already have newer
 * changes by others. The editor doesn't show them while a word is being composed, for example in Japanese, or while its
 * text is being read.
 */
export const noteTyped =
  (given: Id, base: string, html: string): AppThunk =>
  (dispatch, getState) => {
    const editors = getState().aiNotepad.noteEditorByMeeting;
    // When the note of a recording gets a new ID, its editor still reports the last letters under the old one.
    const meetingId = editors[String(given)] ? given : resolveServerMeetingId(given);
    const { draft } = editors[String(meetingId)] ?? {};
    dispatch(noteDraftChanged({ meetingId, draft: joinNoteTexts(base, html, draft ?? base) }));
  };

/** Called when a note has received its ID from the server. */
export function renameKeptDraft(from: Id, to: Id): void {
  renameGrowing(from, to);
  const html = textHandedOver(from);
  if (html !== undefined) handedOver.set(String(to), html);
  handedOver.delete(String(from));
}

type Drafts = Readonly<Record<string, { draft: unknown }>>;
const changedKeys = (now: Drafts, before: Drafts): string[] =>
  now === before ? [] : Object.keys({ ...before, ...now }).filter((key) => now[key]?.draft !== before[key]?.draft);

let stopFollowing: (() => void) | null = null;

/** From now on, everything typed in notes and their sections is stored on this device. */
export function keepDrafts(): void {
  if (stopFollowing) return;
  const { dispatch, getState, subscribe } = lateBound.getStore();
  let before = getState().aiNotepad;
  const writeNow = () => dispatch(keepTyped());
  const unsubscribe = subscribe(() => {
    const now = getState().aiNotepad;
    const earlier = before;
    before = now;
    const notes = changedKeys(now.noteEditorByMeeting, earlier.noteEditorByMeeting);
    const sections = changedKeys(now.sectionEditByKey, earlier.sectionEditByKey);
    if (notes.length + sections.length === 0) return;
    for (const key of notes) changedNotes.set(key, now.meetings.byId.get(key)?.title ?? changedNotes.get(key));
    for (const key of sections) changedSections.add(key);
    timer ??= setTimeout(writeNow, KEEP_AFTER_MS);
  });
  addEventListener('pagehide', writeNow);
  stopFollowing = () => {
    removeEventListener('pagehide', writeNow);
    unsubscribe();
  };
}

atSessionEnd(() => {
  if (stopFollowing) lateBound.getStore().dispatch(keepTyped());
  stopFollowing?.();
  stopFollowing = null;
  clearTimeout(timer);
  timer = undefined;
  for (const each of [changedNotes, changedSections, handedOver]) each.clear();
  forgetGrowing();
  releaseKeptRecordings();
});
