/*
 * Collects words that the server may not have yet and offers them for copying in a warning
 * message. The thunk gathers them from the outbox and from the recordings saved on this device,
 * and brings both into the same form of title and HTML. Nothing is shown if no words are found, if
 * the session has ended meanwhile or if the returned function has been called. The copy is put
 * together when the user clicks, from the notes gathered before.
 */
import { isRecord } from '../../../common/isRecord';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { copyWithToast } from '../../foundation/utils/copyWithToast';
import { hideToast, showToast } from '../../foundation/utils/showToast';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { noteHtmlFromText, noteHtmlToPlainText } from '../noteText/convertNoteText';
import { noteTitleFromHtml, textMatchesTitle } from '../noteText/noteTitles';
import { flattenOutlineBlocks } from '../outline/outlineTools';
import { loadSavedRecordings, loadTranscriptLines, savedRecordings } from '../recording/savedRecordings';
import { hasUnsentBlocks } from '../state/outlineEdit';
import { type OutboxEntry, outbox } from './outbox';
import { isWaiting } from './outboxMirror';

interface Words {
  title?: string | null;
  html: string;
}

/**
 * Converts the content of a section to text. The content is a text, an object with lists of texts, or the JSON of such
 * an object.
 */
function sectionText(content: unknown): string {
  // The object { a: ['x', 'y'], b: 'z' } becomes the three lines x, y and z, in the order of its
  // keys.
  if (isRecord(content)) return Object.values(content).flat().join('\n');
  const text = String(content ?? '');
  try {
    const lists: unknown = JSON.parse(text);
    // A text such as 42 is valid JSON too, but no object, so it is kept as it was.
    return isRecord(lists) ? sectionText(lists) : text;
  } catch {
    return text;
  }
}

function wordsOf(entry: OutboxEntry): string {
  if (entry.kind === 'create_note') return noteHtmlFromText(entry.payload.text);
  if (entry.kind === 'note_save') return entry.payload.html;
  if (entry.kind === 'section_save') return noteHtmlFromText(sectionText(entry.payload.content));
  if (entry.kind === 'section_draft') return noteHtmlFromText(sectionText(entry.payload.draft));
  if (entry.kind !== 'outline_save' || !hasUnsentBlocks(entry.payload)) return '';
  return noteHtmlFromText(
    flattenOutlineBlocks(entry.payload.blocks)
      .map(({ text }) => text)
      .join('\n'),
  );
}

/** Returns the unsent text of each note and section. A later change replaces an earlier one of the same kind. */
function waitingWords(entries: readonly OutboxEntry[]): Words[] {
  const notes = new Map<string, Words>();
  for (const entry of entries.filter((each) => each.kind === 'section_draft' || isWaiting(each))) {
    const html = wordsOf(entry);
    const isText = entry.kind === 'create_note' || entry.kind === 'note_save';
    const noteId = String(entry.meetingId);
    const section = entry.kind === 'section_draft' || entry.kind === 'section_save' ? entry.payload.section : '';
    // A new note and its later saves share a place, so the last text replaces the first. Other
    // kinds get places of their own, such as “7 section_save summary”.
    const place = isText ? noteId : `${noteId} ${entry.kind} ${section}`;
    const title = entry.title ?? (entry.kind === 'create_note' ? entry.payload.title : undefined);
    // An entry without text, such as a deletion, replaces nothing. An entry without a title takes
    // over the title of the entry that it replaces.
    if (noteHtmlToPlainText(html)) notes.set(place, { title: title ?? notes.get(place)?.title, html });
  }
  return [...notes.values()];
}

async function recordedWords(): Promise<Words[]> {
  await loadSavedRecordings();
  const read = savedRecordings().map(async ({ noteId, title, html, pending }) => {
    const heard = (await loadTranscriptLines(noteId)).flatMap((line) => ('text' in line ? line.text : []));
    // The transcript lines are used if the pending transcript is missing or empty.
    return { title, html: html + noteHtmlFromText(pending?.transcript || heard.join('\n')) };
  });
  return (await Promise.all(read)).filter(({ html }) => noteHtmlToPlainText(html));
}

/**
 * Puts the title above the text as a heading, unless the title derived from the text already
 * matches it.
 */
const asDocument = ({ title, html }: Words) =>
  title && !textMatchesTitle(noteTitleFromHtml(html), title) ? `<h2>${escapeHtmlText(title)}</h2>${html}` : html;

/**
 * Offers to copy unsent notes after the company has disabled the notepad. Returns a function that hides the message.
 */
export const offerUnsentNotes = (): AppThunk<() => void> => (_dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const userId = currentNotesUserId(getState());
  let toast: string | null = null;
  let isWanted = userId !== null;
  const tell = async () => {
    const notes = [...waitingWords(await outbox.read(userId ?? '')), ...(await recordedWords())];
    // Reading takes time, so the user may have signed out or the offer may have been withdrawn
    // meanwhile.
    if (!isWanted || !stillSignedIn() || notes.length === 0) return;
    const copy = async () => {
      const html = notes.map(asDocument).join('<p><br></p>');
      const text = notes.map((each) => noteHtmlToPlainText(asDocument(each))).join('\n\n');
      await copyWithToast(text, 'chat_copied_text', html);
    };
    const action = { label: 'ai_notepad_copy_notes', onClick: () => void copy() };
    toast = showToast('ai_notepad_notes_wait_switched_off', 'warning', { autoClose: false, action });
  };
  if (isWanted) void tell();
  return () => {
    // Stops a message that is not shown yet. The next line hides one that is.
    isWanted = false;
    if (toast) hideToast(toast);
  };
};
