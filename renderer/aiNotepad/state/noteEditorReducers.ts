import type { PayloadAction } from '@reduxjs/toolkit';
import type { Id } from '../../server/endpoints/pathParts';
import { noteHtmlToPlainText } from '../noteText/convertNoteText';
import { noteExcerptFromHtml, titleAfter, titleWhileUnsent } from '../noteText/noteTitles';
import { serverTimeOf } from '../records/meetingRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { NoteEditorMode, NoteEditorState } from './editingState';
import { patchMeeting } from './mergeMeetingRecord';
import { timed } from './timed';

interface OfMeeting {
  meetingId: Id;
}

function editorOf({ noteEditorByMeeting }: NotepadDraft, meetingId: Id): NoteEditorState {
  const key = String(meetingId);
  noteEditorByMeeting[key] ??= {
    draft: null,
    lastSaved: null,
    dirty: false,
    status: 'idle',
    savedAt: null,
    error: null,
    mode: 'preview',
  };
  return noteEditorByMeeting[key] as NoteEditorState;
}

export const noteEditorReducers = {
  /** Shows `notes` in the note's editor, unless the editor has text that the server doesn't have yet. */
  noteEditorOpened(
    state: NotepadDraft,
    { payload: { meetingId, notes, mode } }: PayloadAction<OfMeeting & { notes: string; mode?: NoteEditorMode }>,
  ) {
    const known = state.noteEditorByMeeting[String(meetingId)];
    if (known && (known.dirty || known.lastSaved === notes)) return;
    state.noteEditorByMeeting[String(meetingId)] = {
      draft: notes,
      lastSaved: notes,
      dirty: false,
      status: 'idle',
      savedAt: null,
      error: null,
      mode: mode ?? (notes.trim() ? 'preview' : 'edit'),
    };
  },
  noteDraftChanged(
    state: NotepadDraft,
    { payload: { meetingId, draft } }: PayloadAction<OfMeeting & { draft: string }>,
  ) {
    const editor = editorOf(state, meetingId);
    editor.draft = draft;
    // If the user undoes a change that is already queued or being sent, the old text must be sent too.
    editor.dirty = draft !== editor.lastSaved || editor.status === 'saving' || editor.status === 'queued';
    if (editor.status === 'failed') Object.assign(editor, { status: 'idle', error: null });
  },
  noteSaveStarted(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    Object.assign(editorOf(state, meetingId), { status: 'saving', error: null });
  },
  noteSaveSucceeded(
    state: NotepadDraft,
    {
      payload: { meetingId, notes, notesMarkdown, submitted = notes, savedAt },
    }: PayloadAction<
      OfMeeting & {
        /** The text as the server has stored it. */
        notes: string;
        notesMarkdown?: string | null;
        /** The text that was sent, if the server has stored a different one. */
        submitted?: string;
        savedAt: string | null;
      }
    >,
  ) {
    const editor = editorOf(state, meetingId);
    const dirty = editor.draft !== submitted;
    Object.assign(editor, { lastSaved: notes, savedAt, error: null, dirty, status: dirty ? 'idle' : 'saved' });
    const known = state.meetings.byId.get(meetingId);
    // A meeting gets its title from the AI. The first line isn't used until then, because it would keep the AI's title
    // out if that arrives while the user is typing.
    const title = (known?.has_ai_lifecycle ? titleAfter : titleWhileUnsent)(known, notes);
    patchMeeting(state, meetingId, {
      notes: notesMarkdown ?? noteHtmlToPlainText(notes),
      notes_html: notes,
      title,
      excerpt: noteExcerptFromHtml(notes, title),
    });
  },
  /** Called when a changed text is waiting on this device to be sent. The list of notes shows the change at once. */
  noteSaveQueued: timed<OfMeeting>((state, { meetingId }, now) => {
    const editor = editorOf(state, meetingId);
    Object.assign(editor, { status: 'queued', error: null, dirty: editor.draft !== editor.lastSaved });
    const { draft } = editor;
    if (!draft) return;
    const meeting = state.meetings.byId.get(meetingId);
    const title = titleWhileUnsent(meeting, draft);
    const shown = new Date(now).toISOString();
    patchMeeting(state, meetingId, {
      notes_html: draft,
      ...(title && { title }),
      excerpt: noteExcerptFromHtml(draft, title),
      updated_at: shown,
      waiting_time: { shown, server: meeting && serverTimeOf(meeting) },
    });
  }),
  noteSaveFailed(
    state: NotepadDraft,
    { payload: { meetingId, error, revertTo } }: PayloadAction<OfMeeting & { error: string; revertTo?: string | null }>,
  ) {
    const editor = editorOf(state, meetingId);
    if (revertTo !== undefined) editor.lastSaved = revertTo;
    Object.assign(editor, { status: 'failed', error, dirty: editor.draft !== editor.lastSaved });
  },
  noteEditorClosed(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    delete state.noteEditorByMeeting[String(meetingId)];
  },
  /**
   * Marks the note's text as saved. During a recording, this only means that the text is stored on this device. When
   * the recording ends, `sent` is the text that the server has received.
   */
  recordingDraftKept(
    state: NotepadDraft,
    { payload: { meetingId, sent } }: PayloadAction<OfMeeting & { sent?: string }>,
  ) {
    const editor = state.noteEditorByMeeting[String(meetingId)];
    if (!editor) return;
    const { draft } = editor;
    const lastSaved = sent ?? draft;
    Object.assign(editor, { lastSaved, dirty: draft !== lastSaved, status: 'saved', error: null });
    if (draft === null) return;
    const title = state.meetings.byId.get(meetingId)?.title;
    patchMeeting(state, meetingId, { notes_html: draft, excerpt: noteExcerptFromHtml(draft, title) });
  },
};
