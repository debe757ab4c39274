import type { Id } from '../../server/endpoints/pathParts';
import { noteHtmlFromText, noteHtmlToPlainText } from '../noteText/convertNoteText';
import { noteExcerptFromHtml, noteTitleFromHtml } from '../noteText/noteTitles';
import type { NotepadMeeting } from '../records/meetingRecords';

interface LocalNoteFields {
  /** Plain text of the note. If missing, it is derived from `html`. A missing `html` is derived from this text. */
  text?: string;
  html?: string;
  title?: string;
  notebookId?: Id | null;
  madeAt?: number;
}

/** Creates the data of a note that isn't on the server yet. */
export function localNote(id: string, fields: LocalNoteFields): NotepadMeeting {
  const html = fields.html ?? noteHtmlFromText(fields.text);
  const title = fields.title?.trim() || noteTitleFromHtml(html);
  const now = new Date(fields.madeAt ?? Date.now()).toISOString();
  return {
    id,
    source: 'quick_note',
    has_ai_lifecycle: false,
    can_edit: true,
    notes: fields.text ?? noteHtmlToPlainText(html),
    notes_html: html,
    ...(title && { title }),
    ...(html && { excerpt: noteExcerptFromHtml(html, title) }),
    created_at: now,
    updated_at: now,
    occurred_at: now,
    started_at: now,
    ...(fields.notebookId != null && { notebook_id: Number(fields.notebookId) || null }),
  };
}
