import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { isAppOff } from '../../server/isNotGiven';
import { isRefused } from '../../server/lostAnswers/fateOf';
import {
  meetingPushed,
  outlineEdited,
  outlineRestored,
  outlineSaveFailed,
  outlineSaveStarted,
  outlineSaveSucceeded,
} from '../aiNotepadSlice';
import { selectMeetingById } from '../notepadSelectors';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { drain } from '../outbox/drain';
import type { OutboxEntry } from '../outbox/outbox';
import { syncOutbox } from '../outbox/outboxMirror';
import { giveUp } from '../outbox/settleEntries';
import { withBaseTexts } from '../outline/outlineTools';
import type { OutlineBlock } from '../records/artifactRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { adoptGrowing, dropGrowing, growingEntry, handOver, keepGrowing } from './growingEntries';
import { newEntry } from './keepDrafts';

const SAVE_AFTER_MS = 800;
/** An outage passes, and nobody may write here again. */
const TRY_AGAIN_MS = 20_000;

interface Saving {
  timer?: ReturnType<typeof setTimeout>;
  /** Rises with each edit: an answer is the newest state only when nothing was typed since. */
  edits: number;
  running?: Promise<void>;
}

const savings = new Map<string, Saving>();
atSessionEnd(() => {
  for (const { timer } of savings.values()) clearTimeout(timer);
  savings.clear();
});

function savingOf(id: Id): Saving {
  const saving = savings.get(String(id)) ?? { edits: 0 };
  savings.set(String(id), saving);
  return saving;
}

const growingKey = (id: Id) => `outline of ${id}`;

const sameBlocks = (one: readonly OutlineBlock[], other: readonly OutlineBlock[]) =>
  JSON.stringify(withBaseTexts(one, null)) === JSON.stringify(withBaseTexts(other, null));

/** The outline goes on living on this device until the server has it. */
const keepOutline =
  (meetingId: Id, blocks: OutlineBlock[]): AppThunk =>
  (_dispatch, getState) => {
    const state = getState();
    const userId = currentNotesUserId(state);
    if (!userId) return;
    const key = growingKey(meetingId);
    const confirmed = state.aiNotepad.outlineEditByMeeting[String(meetingId)]?.confirmed ?? null;
    const entry = growingEntry(key) ?? newEntry(userId, meetingId, selectMeetingById(state, meetingId)?.title);
    keepGrowing(key, { ...entry, kind: 'outline_save', payload: { blocks, confirmed } });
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
    const key = growingKey(meetingId);
    // Words that the device could not keep have no other place than the screen.
    const refusal = growingEntry(key)?.seq === undefined ? undefined : refusalText(failure);
    const error = translator.__(refusal ?? 'ai_notepad_outline_error_offline');
    if (!refusal) {
      dispatch(outlineSaveFailed({ meetingId, error, keep: true }));
      saving.timer ??= setTimeout(() => void dispatch(saveAfterRunning(meetingId)), TRY_AGAIN_MS);
      return;
    }
    clearTimeout(saving.timer);
    saving.timer = undefined;
    // The notes go back to what they were, so the new words need a place of their own.
    void dispatch(moveApart(key));
    dispatch(outlineSaveFailed({ meetingId, error }));
    // Of a note that has gone, people need only know where their words are.
    if (!selectMeetingById(getState(), meetingId)) return;
    // Nobody should go on writing where it can't be saved.
    if (refusal === FORBIDDEN) dispatch(meetingPushed({ meeting: { id: meetingId, can_edit: false }, created: false }));
    showToast(error, 'error');
  };

const moveApart =
  (key: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const entry = await handOver(key);
    if (entry && (await dispatch(giveUp([entry as OutboxEntry])))) await dispatch(drain());
  };

const saveOutline =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const saving = savingOf(meetingId);
    const stillSignedIn = whileSignedIn(getState);
    const { artifactsByMeeting, outlineEditByMeeting } = getState().aiNotepad;
    const outline = artifactsByMeeting[String(meetingId)]?.outline;
    if (!outline) return;
    const confirmed = outlineEditByMeeting[String(meetingId)]?.confirmed;
    if (confirmed && sameBlocks(confirmed, outline.blocks)) {
      await dropGrowing(growingKey(meetingId));
      return;
    }
    dispatch(outlineSaveStarted({ meetingId }));
    const { edits } = saving;
    const { blocks: sent } = outline;
    try {
      const { sessionId } = getState().auth;
      const answer = await aiNotepadService.updateMeetingOutline(sessionId, meetingId, withBaseTexts(sent, confirmed));
      if (!stillSignedIn()) return;
      const isCurrent = () => saving.edits === edits && !saving.timer;
      if (isCurrent()) await dropGrowing(growingKey(meetingId));
      dispatch(outlineSaveSucceeded({ meetingId, outline: answer ?? outline, sent, current: isCurrent() }));
    } catch (failure) {
      if (stillSignedIn()) dispatch(failed(meetingId, failure));
    }
  };

/** One after the other. */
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
    dispatch(keepOutline(meetingId, blocks));
    saving.edits += 1;
    clearTimeout(saving.timer);
    saving.timer = setTimeout(() => void dispatch(saveAfterRunning(meetingId)), SAVE_AFTER_MS);
  };

/** Goes on with what an earlier page has left unsent. */
export const restoreOutline =
  (entry: OutboxEntry, outline: { blocks: OutlineBlock[]; confirmed: OutlineBlock[] | null }): AppThunk =>
  (dispatch) => {
    const { meetingId } = entry;
    adoptGrowing(growingKey(meetingId), entry);
    dispatch(outlineRestored({ meetingId, ...outline }));
    void dispatch(saveAfterRunning(meetingId));
  };

/** Saves now what waits for the end of typing. Ends when nothing is on its way any more. */
export const flushOutlineSave =
  (meetingId: Id): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { timer, running } = savings.get(String(meetingId)) ?? {};
    await (timer ? dispatch(saveAfterRunning(meetingId)) : running);
  };

export const outlineSaveInFlight = (meetingId: Id): Promise<void> | undefined =>
  savings.get(String(meetingId))?.running;
