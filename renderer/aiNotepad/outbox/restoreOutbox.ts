import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { meetingPushed, meetingUpserted, sectionEditOpened } from '../aiNotepadSlice';
import { localNote } from '../capture/localNote';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { titleWhileUnsent } from '../noteText/noteTitles';
import { noteWindowIdFromLocation } from '../noteWindow/noteWindowIdentity';
import type { SectionName } from '../records/sectionRecords';
import { activeEntry, isEntryActive, resumeEntry } from '../saving/activeEntries';
import { restoreOutline } from '../saving/saveOutline';
import { startSavingNoteDrafts } from '../saving/startSavingNoteDrafts';
import { sectionEditKey } from '../state/sectionKeys';
import { drain } from './drain';
import { type OutboxEntry, outbox } from './outbox';
import { syncOutbox } from './outboxMirror';
import { onOtherWindowClosed, otherOpenWindows, thisWindow } from './windows';

const showEntry =
  (entry: OutboxEntry, lastHtml: ReadonlyMap<string, string>): AppThunk =>
  (dispatch, getState) => {
    const { meetingId } = entry;
    const html = lastHtml.get(String(meetingId));
    const known = getState().aiNotepad.meetings.byId.get(meetingId);
    if (entry.kind === 'create_note' && !known) {
      const { text, title, notebookId } = entry.payload;
      const fields = { text, html, title, notebookId, madeAt: entry.queuedAt };
      dispatch(meetingUpserted(localNote(String(meetingId), fields)));
    }
    if (entry.kind === 'note_save' && html !== undefined) {
      const text = { id: meetingId, notes_html: html };
      // If sign-out has deleted the note from this device, only its unsent text is shown.
      if (known) dispatch(meetingPushed({ meeting: text, created: false }));
      else if (!entry.payload.sent) {
        const title = titleWhileUnsent({ title: entry.title, notes_html: entry.payload.base }, html);
        dispatch(meetingPushed({ meeting: { ...text, title }, created: false }));
      }
    }
    if (entry.kind === 'outline_save') dispatch(restoreOutline(entry, entry.payload));
    if (entry.kind === 'section_draft') {
      const section = entry.payload.section as SectionName;
      resumeEntry(sectionEditKey(meetingId, section), entry);
      const { draft, base } = entry.payload;
      dispatch(sectionEditOpened({ meetingId, section, draft, base }));
    }
  };

/** Takes over the unsent changes of windows that have been closed, and their unsaved sections. */
const takeOver = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const userId = currentNotesUserId(getState());
  const stillSignedIn = whileSignedIn(getState);
  const living = await otherOpenWindows();
  const entries = userId ? await outbox.read(userId) : [];
  if (!stillSignedIn()) return;
  for (const entry of entries) {
    const isLeft = entry.madeIn !== thisWindow && !living.has(entry.madeIn ?? '') && !isEntryActive(entry.seq);
    // If the user is editing the same section in this window, the other text is only restored at the next start.
    const isRestorableDraft =
      entry.kind === 'section_draft' &&
      !activeEntry(sectionEditKey(entry.meetingId, entry.payload.section as SectionName));
    if (isLeft && (entry.kind === 'outline_save' || isRestorableDraft)) dispatch(showEntry(entry, new Map()));
  }
  await dispatch(drain());
};

let stopTakingOver: (() => void) | null = null;
atSessionEnd(() => {
  stopTakingOver?.();
  stopTakingOver = null;
});

/**
 * Restores the user's unsent text after the app has started. From now on, stores on this device what the user types.
 */
export const restoreOutbox = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const userId = currentNotesUserId(getState());
  if (!userId) return;
  const stillSignedIn = whileSignedIn(getState);
  const living = await otherOpenWindows();
  const entries = (await outbox.read(userId)).filter(({ madeIn }) => !living.has(madeIn ?? ''));
  if (!stillSignedIn()) return;
  const texts = entries.flatMap(
    (entry): Array<[string, string]> =>
      entry.kind === 'note_save' ? [[String(entry.meetingId), entry.payload.html]] : [],
  );
  // Only the main window restores unsent text, because a note window shows a single note.
  if (noteWindowIdFromLocation() === null) {
    for (const entry of entries) dispatch(showEntry(entry, new Map(texts)));
    stopTakingOver ??= onOtherWindowClosed(() => void dispatch(takeOver()));
  }
  await dispatch(syncOutbox());
  if (stillSignedIn()) startSavingNoteDrafts();
};
