import { log } from '../../foundation/log/log';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { isAppOff } from '../../server/isMissingOrForbidden';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import {
  meetingPushed,
  outlineEdited,
  outlineGivenUp,
  outlineLeftToAi,
  outlineLetGo,
  outlineRead,
  outlineRestored,
  outlineSaveFailed,
  outlineSaveStarted,
  outlineSaveSucceeded,
  outlineSent,
} from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { writeNoteCopy } from '../notesCache/noteCopies';
import { drain } from '../outbox/drain';
import { type OutboxEntry, outbox } from '../outbox/outbox';
import { syncOutbox } from '../outbox/outboxMirror';
import { recheckDelay, recordSaveDuration } from '../outbox/recheckDelay';
import { saveRejectedText } from '../outbox/settleEntries';
import { sameOutline } from '../outline/knownOutlines';
import { withBaseTexts } from '../outline/outlineTools';
import type { OutlineBlock } from '../records/artifactRecords';
import { parseOutline } from '../records/parseOutline';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { isOutlineLoaded, type SavedOutline } from '../state/outlineEdit';
import { activeEntry, discardActiveEntry, resumeEntry, saveActiveEntry, takeActiveEntry } from './activeEntries';
import { loadCurrentVersion } from './loadCurrentVersion';
import { newEntry } from './startSavingNoteDrafts';

const SAVE_AFTER_MS = 800;
/** Milliseconds until a failed save is repeated, even if nothing more is typed. */
const TRY_AGAIN_MS = 20_000;
/**
 * If the server has accepted the changes this many times but keeps losing them, the app gives up and shows the server's
 * outline.
 */
const MOST_REPEATS = 8;

interface Saving {
  timer?: ReturnType<typeof setTimeout>;
  /** Increases with each edit. It shows whether anything was typed since a request was sent. */
  edits: number;
  running?: Promise<void>;
  /** Timer for checking whether the server still has the outline that was last saved. */
  look?: ReturnType<typeof setTimeout>;
  /** Number of times that the server has accepted the outline since the user's last edit. */
  repeats: number;
  /**
   * Unsent changes from windows that have closed. They are merged into the outline when it is next loaded from the
   * server.
   */
  left: OutboxEntry[];
}

const savings = new Map<string, Saving>();
atSessionEnd(() => {
  for (const { timer, look } of savings.values()) for (const each of [timer, look]) clearTimeout(each);
  savings.clear();
});

function savingOf(id: Id): Saving {
  const saving = savings.get(String(id)) ?? { edits: 0, repeats: 0, left: [] };
  savings.set(String(id), saving);
  return saving;
}

const activeEntryKey = (id: Id) => `outline of ${id}`;

/** Stores the outline on this device until the server has it. */
const saveOutlineLocally =
  (meetingId: Id): AppThunk =>
  (_dispatch, getState) => {
    const state = getState();
    const userId = currentNotesUserId(state);
    const blocks = state.aiNotepad.artifactsByMeeting[String(meetingId)]?.outline?.blocks;
    if (!userId || !blocks) return;
    const key = activeEntryKey(meetingId);
    const { confirmed = null, known = [] } = state.aiNotepad.outlineEditByMeeting[String(meetingId)] ?? {};
    const entry = activeEntry(key) ?? newEntry(userId, meetingId, selectMeetingById(state, meetingId)?.title);
    saveActiveEntry(key, { ...entry, kind: 'outline_save', payload: { blocks, confirmed, known } });
  };

const FORBIDDEN = 'ai_notepad_outline_error_forbidden';
const INVALID = 'ai_notepad_outline_error_invalid';
const refusals: ReadonlyArray<[code: string, status: number, text: string]> = [
  ['outline_not_ready', 409, 'ai_notepad_outline_error_not_ready'],
  ['invalid_outline', 422, INVALID],
  ['forbidden', 403, FORBIDDEN],
];

function refusalText(failure: unknown): string | undefined {
  if (!(failure instanceof AiNotepadApiError) || isAppOff(failure)) return undefined;
  const known = refusals.find(([code, status]) => failure.code === code || failure.status === status);
  return known?.[2] ?? (isRefused(failure) ? INVALID : undefined);
}

const failed =
  (meetingId: Id, failure: unknown): AppThunk =>
  (dispatch, getState) => {
    log.error('[aiNotepad/saveOutline]', failure);
    const saving = savingOf(meetingId);
    const key = activeEntryKey(meetingId);
    // If the device couldn't store the text, it exists only on the screen. So the text stays there, even if the server
    // has rejected it.
    const refusal = activeEntry(key)?.seq === undefined ? undefined : refusalText(failure);
    const error = translator.__(refusal ?? 'ai_notepad_outline_error_offline');
    if (!refusal) {
      dispatch(outlineSaveFailed({ meetingId, error, keep: true }));
      saving.timer ??= setTimeout(() => void dispatch(saveAfterRunning(meetingId)), TRY_AGAIN_MS);
      return;
    }
    clearTimeout(saving.timer);
    saving.timer = undefined;
    // The screen will show the server's outline again, so the rejected text is saved as a separate note.
    void dispatch(moveApart(meetingId));
    dispatch(outlineSaveFailed({ meetingId, error }));
    // If the note was deleted, the user already sees a message that their text was moved to a separate note, so no
    // error is shown.
    if (!selectMeetingById(getState(), meetingId)) return;
    // Makes the note read-only, so that the user doesn't type more text that can't be saved.
    if (refusal === FORBIDDEN) dispatch(meetingPushed({ meeting: { id: meetingId, can_edit: false }, created: false }));
    showToast(error, 'error');
  };

const moveApart =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const left = savingOf(meetingId).left.splice(0);
    const own = await takeActiveEntry(activeEntryKey(meetingId));
    const given: boolean[] = [];
    for (const entry of [...left, ...(own ? [own as OutboxEntry] : [])])
      given.push(await dispatch(saveRejectedText([entry])));
    if (given.some(Boolean)) await dispatch(drain());
  };

/** Merges the outline with changes by others, sends it, and later checks whether the server still has it. */
const saveOutline =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const saving = savingOf(meetingId);
    clearTimeout(saving.look);
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    const shown = () => getState().aiNotepad.artifactsByMeeting[String(meetingId)]?.outline;
    const edit = () => getState().aiNotepad.outlineEditByMeeting[String(meetingId)];
    const isSaved = () => sameOutline(edit()?.confirmed ?? [], shown()?.blocks ?? []);
    const isSettled = () => isSaved() && (edit()?.known.length ?? 0) <= 1 && saving.left.length === 0;
    if (!shown() || !edit()) return;
    if (isSettled()) {
      await discardActiveEntry(activeEntryKey(meetingId));
      return;
    }
    if (!isSaved()) dispatch(outlineSaveStarted({ meetingId }));
    const begunAt = performance.now();
    try {
      const reading = { asked: nextRequestNumber(), askedAt: Date.now(), within: recheckDelay() };
      const artifacts = await loadCurrentVersion(() => aiNotepadService.getArtifacts(sessionId, meetingId));
      const found = parseOutline(artifacts?.outline);
      if (!stillSignedIn()) return;
      dispatch(outlineRead({ meetingId, outline: found, ...reading }));
      dispatch(takeOverLeft(meetingId));
      const outline = shown();
      if (!outline) return;
      const { blocks } = outline;
      const { edits } = saving;
      const isCurrent = () => saving.edits === edits && !saving.timer;
      if (!isSaved() && saving.repeats >= MOST_REPEATS) dispatch(outlineGivenUp({ meetingId }));
      if (!isSaved()) {
        dispatch(outlineSaveStarted({ meetingId }));
        dispatch(outlineSent({ meetingId, blocks, at: Date.now() }));
        // Remembers on this device that the outline is being sent. If the page closes before the response arrives, the
        // app knows after the next start that the server may have it.
        dispatch(saveOutlineLocally(meetingId));
        const changed = withBaseTexts(blocks, edit()?.confirmed);
        const response = await aiNotepadService.updateMeetingOutline(sessionId, meetingId, changed);
        if (!stillSignedIn()) return;
        const sent = { blocks, at: Date.now() };
        const saved = { outline: response ?? outline, sent, current: isCurrent(), asked: nextRequestNumber() };
        dispatch(outlineSaveSucceeded({ meetingId, ...saved }));
        saving.repeats += 1;
        recordSaveDuration(performance.now() - begunAt);
      }
      if (!isSettled()) {
        dispatch(saveOutlineLocally(meetingId));
        dispatch(lookAgain(meetingId, recheckDelay()));
      } else if (isCurrent()) {
        await discardActiveEntry(activeEntryKey(meetingId));
        await dispatch(writeNoteCopy(meetingId));
      }
    } catch (failure) {
      if (!stillSignedIn()) return;
      if (isSaved()) {
        log.warn('[aiNotepad/saveOutline]', 'could not look again', failure);
        if (isRefused(failure)) {
          await discardActiveEntry(activeEntryKey(meetingId));
          await dispatch(moveApart(meetingId));
        } else dispatch(lookAgain(meetingId, TRY_AGAIN_MS));
      } else dispatch(failed(meetingId, failure));
    }
  };

const lookAgain =
  (meetingId: Id, after: number): AppThunk =>
  (dispatch) => {
    const saving = savingOf(meetingId);
    clearTimeout(saving.look);
    // Doesn't load the server's outline while the user is typing, because the next save will load it anyway.
    saving.look = setTimeout(() => saving.timer || void dispatch(saveAfterRunning(meetingId)), after);
  };

const saveAfterRunning =
  (meetingId: Id): AppThunk<Promise<void>> =>
  (dispatch) => {
    const saving = savingOf(meetingId);
    clearTimeout(saving.timer);
    saving.timer = undefined;
    const run = (saving.running ?? Promise.resolve())
      .then(() => dispatch(saveOutline(meetingId)))
      .then(() => dispatch(syncOutbox()))
      .finally(() => {
        if (saving.running === run) saving.running = undefined;
      });
    saving.running = run;
    return run;
  };

/** Shows the edited outline at once and saves it when typing stops. */
export const scheduleOutlineSave =
  (meetingId: Id, blocks: OutlineBlock[]): AppThunk =>
  (dispatch) => {
    const saving = savingOf(meetingId);
    dispatch(outlineEdited({ meetingId, blocks }));
    dispatch(saveOutlineLocally(meetingId));
    saving.edits += 1;
    saving.repeats = 0;
    clearTimeout(saving.timer);
    saving.timer = setTimeout(() => void dispatch(saveAfterRunning(meetingId)), SAVE_AFTER_MS);
  };

/**
 * Shows and saves unsent changes to an outline that were made before this page was loaded, or in a window that has
 * closed.
 */
export const restoreOutline =
  (entry: OutboxEntry, outline: SavedOutline): AppThunk =>
  (dispatch, getState) => {
    const { meetingId } = entry;
    const key = activeEntryKey(meetingId);
    const saving = savingOf(meetingId);
    const { left } = saving;
    // The server hasn't accepted these changes yet. Without this, the app would discard them after the changes of eight
    // closed windows.
    saving.repeats = 0;
    if (!activeEntry(key) && !isOutlineLoaded(getState().aiNotepad, meetingId)) {
      resumeEntry(key, entry);
      dispatch(outlineRestored({ meetingId, ...outline }));
      dispatch(saveOutlineLocally(meetingId));
    } else if (!left.some(({ seq }) => seq === entry.seq)) left.push(entry);
    void dispatch(saveAfterRunning(meetingId));
  };

/** Merges unsent changes of closed windows into the outline that was just loaded from the server. */
const takeOverLeft =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    for (const { seq, payload } of savingOf(meetingId).left.splice(0)) {
      dispatch(outlineRestored({ meetingId, ...(payload as SavedOutline) }));
      dispatch(saveOutlineLocally(meetingId));
      void outbox.remove([seq]);
    }
  };

/** Saves an outline without waiting until the user stops typing. Resolves when no save is running any more. */
export const flushOutlineSave =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { timer, running } = savings.get(String(meetingId)) ?? {};
    await (timer ? dispatch(saveAfterRunning(meetingId)) : running);
  };

/** Called before the AI rewrites the outline. Sends the user's unsent changes first, because the AI uses them. */
export const prepareOutlineForAi =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await dispatch(flushOutlineSave(meetingId));
    dispatch(outlineLeftToAi({ meetingId }));
    // Also updates the copy of the outline on this device, because the app continues with that copy after a reload.
    if (activeEntry(activeEntryKey(meetingId))) dispatch(saveOutlineLocally(meetingId));
  };

/**
 * Called before the user replaces the outline with another version. Sends unsent changes, and then forgets them, so
 * that the app doesn't add them to the other version.
 */
export const endOutlineSaves =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    await dispatch(flushOutlineSave(meetingId));
    dispatch(outlineLetGo({ meetingId }));
    // Deletes the copy of the outline on this device. Otherwise, the app would restore the replaced text after a
    // reload.
    await dispatch(saveAfterRunning(meetingId));
  };

/** Called when a note is deleted. Deletes the unsent changes to its outline. */
export const dropOutlineSaves =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const saving = savings.get(String(meetingId));
    if (!saving) return;
    for (const each of [saving.timer, saving.look]) clearTimeout(each);
    saving.timer = undefined;
    saving.left = [];
    dispatch(outlineSaveFailed({ meetingId, error: '' }));
    await discardActiveEntry(activeEntryKey(meetingId));
  };

export const outlineSaveInFlight = (meetingId: Id): Promise<void> | undefined =>
  savings.get(String(meetingId))?.running;
