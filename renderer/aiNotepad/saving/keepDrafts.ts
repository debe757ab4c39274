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

/** Short, since it is lost when the application is killed; long enough for a fast typist in a long note. */
const KEEP_AFTER_MS = 500;

/** What was last handed over to be sent: the next words grow from it, not from what the server is known to have. */
const handedOver = new Map<string, string>();

/** What is typed in the note of a recording is sent with that, also while another meeting has taken its place already. */
export const isRecordedNote = (id: Id): boolean => keptRecording(id) !== null;

/** The text that the words in a note's editor have grown from. */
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

/** Writes down what stands in a note's editor. */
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

/** Writes down what is being typed in a section, until it is saved or given up. */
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

/** With their titles: a note may have gone by the time at which its words are written down. */
const changedNotes = new Map<string, string | null | undefined>();
const changedSections = new Set<string>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Writes down what was typed since the last time. */
export const keepTyped = (): AppThunk => (dispatch) => {
  clearTimeout(timer);
  timer = undefined;
  for (const key of changedNotes.keys()) dispatch(keepNoteDraft(key));
  for (const key of changedSections) dispatch(keepSectionDraft(key));
  changedNotes.clear();
  changedSections.clear();
};

/** Gives what was typed in a note to be sent; null when there is nothing new. */
export const handOverNote =
  (meetingId: Id): AppThunk<Promise<HandedEntry | null>> =>
  async (dispatch) => {
    const key = String(meetingId);
    dispatch(keepNoteDraft(key));
    const entry = growingEntry(key);
    if (entry?.kind === 'note_save') handedOver.set(key, entry.payload.html);
    return handOver(key);
  };

/** Notes that the text being typed was sent past the outbox: the server may have it when the next page looks. */
export function markTried(meetingId: Id): void {
  const entry = growingEntry(String(meetingId));
  if (entry?.kind === 'note_save')
    keepGrowing(String(meetingId), { ...entry, payload: { ...entry.payload, isTried: true } });
}

/** What a note's editor has last given to be sent, until the server has it. */
export const textHandedOver = (meetingId: Id): string | undefined => handedOver.get(String(meetingId));

/** From here on the note's editor grows from what the server has. */
export function forgetHandedOver(meetingId: Id, html: string): void {
  if (textHandedOver(meetingId) === html) handedOver.delete(String(meetingId));
}

/** Puts what the server has into a note's editor. What was typed since stays. */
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
 * Takes up what the person has typed in an editor that held `base` before. It may not have come to show what is in the
 * draft since: a text isn't changed under a Japanese word, nor while letters are being read out of the editor.
 */
export const noteTyped =
  (given: Id, base: string, html: string): AppThunk =>
  (dispatch, getState) => {
    const editors = getState().aiNotepad.noteEditorByMeeting;
    // The last letters in the note of a recording come when that has gone on under another id.
    const meetingId = editors[String(given)] ? given : resolveServerMeetingId(given);
    const { draft } = editors[String(meetingId)] ?? {};
    dispatch(noteDraftChanged({ meetingId, draft: joinNoteTexts(base, html, draft ?? base) }));
  };

/** A note has got its id from the server. */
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

/** From here on, whatever is typed in notes and their sections outlives the page. */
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
