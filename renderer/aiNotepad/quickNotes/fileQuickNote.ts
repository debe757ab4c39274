import { isRecord } from '../../../common/isRecord';
import { isWithin } from '../../../common/isWithin';
import { type PendingQuickNote, readPendingQuickNote } from '../../../common/quickNotes';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { isWriting } from '../../foundation/inputGuard/writing';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { createTypedNote } from '../capture/typedNotes';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { openNoteInPanel } from '../opening/openNoteInPanel';

/**
 * Tells the host whether a quick note was saved. If `retry` is true, the host keeps the note and sends it again later.
 */
export interface QuickNoteFiling {
  id: string;
  ok: boolean;
  retry: boolean;
  meetingId?: string;
}

const TAG = '[aiNotepad/quickNote]';
/** Milliseconds after "Open in Notepad" in which the user still waits for the note. A retry comes later. */
const AWAITED_MS = 10_000;

/**
 * Results, keyed by the ID of the quick note. If the host sends a note twice, it gets the same result again, and no
 * second note is created.
 */
const filings = new Map<string, Promise<QuickNoteFiling>>();
atSessionEnd(() => filings.clear());

const file =
  (note: PendingQuickNote, available: boolean): AppThunk<Promise<QuickNoteFiling>> =>
  async (dispatch, getState) => {
    const { id, ownerId, body, open, createdAt } = note;
    const kept = { id, ok: false, retry: true };
    const person = currentNotesUserId(getState());
    if (!available || (ownerId && person && ownerId !== person)) return kept;
    const title = note.title.trim();
    const create = (text: string, options: { title?: string; idempotencyKey: string }) =>
      dispatch(createTypedNote(text, options));
    const creating = create(body, { ...(title && { title }), idempotencyKey: id });
    if (open && isWithin(AWAITED_MS, Date.parse(createdAt))) {
      // Until the note is open, what the user types must not go to the text that had the focus before. During a retry,
      // they may be typing something else, which must not be interrupted.
      handleOpenFromOutside();
      (document.activeElement as HTMLElement | null)?.blur();
      void awaitView(creating);
    }
    let result = await creating;
    // If the server rejects the title, the title becomes the first line of the note.
    if (!result.ok && result.reason === 'title' && title) {
      result = await create(`${title}\n${body}`, { idempotencyKey: `${id}-untitled` });
    }
    if (!result.ok) {
      log.warn(TAG, 'not filed — main keeps it', result.reason);
      return kept;
    }
    const { meeting, queued } = result;
    log.info(`${TAG} filed`, { queued, titleChars: title.length, bodyChars: body.length });
    // Doesn't open the note if the user is typing another text by now, because the rest of it would end up in the note.
    // Doesn't open it either if another user has signed in meanwhile.
    if (open && !isWriting() && currentNotesUserId(getState()) === person)
      void awaitView(dispatch(openNoteInPanel(meeting.id, { focusNote: true })));
    return { id, ok: true, retry: false, meetingId: String(meeting.id) };
  };

/** Saves a note from the quick-note window. Returns undefined when the host's message has no ID. */
export const fileQuickNote =
  (message: unknown, { available }: { available: boolean }): AppThunk<Promise<QuickNoteFiling | undefined>> =>
  async (dispatch) => {
    const note = readPendingQuickNote(message, () => new Date().toISOString());
    if (!note) {
      const id = isRecord(message) ? message.id : null;
      if (typeof id !== 'string' || !id) return undefined;
      log.warn(TAG, 'not a note — let go');
      return { id, ok: false, retry: false };
    }
    const running = filings.get(note.id);
    if (running) return running;
    const filing = dispatch(file(note, available));
    filings.set(note.id, filing);
    try {
      const result = await filing;
      if (!result.ok) filings.delete(note.id);
      return result;
    } catch (failure) {
      filings.delete(note.id);
      throw failure;
    }
  };
