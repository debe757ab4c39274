import { isWithin } from '../../../common/isWithin';
import { monotonicTime } from '../../../common/monotonicTime';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { atSessionEnd, startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { outboxDrainFinished, outboxDrainStarted } from '../aiNotepadSlice';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { noteWindowIdFromLocation } from '../noteWindow/noteWindowIdentity';
import { isEntryActive } from '../saving/activeEntries';
import type { Token } from '../service/notepadRequest';
import { type OutboxEntry, outbox } from './outbox';
import { outboxBackoffMs } from './outboxBackoffMs';
import { syncOutbox } from './outboxMirror';
import { NOTE_RECHECK_MS, recheckDelay } from './recheckDelay';
import { classifyFailure, type RetryableFailure, replayEntry } from './replayEntry';
import { sendNoteTexts, type TextToSend } from './sendNoteTexts';
import { saveRejectedText, settle } from './settleEntries';
import { otherOpenWindows, thisWindow } from './windows';

const TAG = '[aiNotepad/drain]';
const NEXT_PASS = 'notepad outbox pass';
const SERVER_DOWN_MS = 15_000;
/**
 * Number of failed attempts after which a change is skipped. While the server can't be reached, no change is skipped.
 */
const MOST_ATTEMPTS = 8;

/** `seq` of each skipped change. These changes are retried after the page has been reloaded. */
const aside = new Set<number>();
let heldUntil = 0;
let running: Promise<void> | null = null;
/** The pass after the running one. */
let next: Promise<void> | null = null;
/** True when changes have been stored since the running pass began. */
let needsAnotherPass = false;
atSessionEnd(() => {
  aside.clear();
  heldUntil = 0;
  running = null;
  next = null;
  needsAnotherPass = false;
});

/** Returns the changes that this window has to send: its own, and in the main window also those of closed windows. */
async function entriesToSend(userId: string): Promise<OutboxEntry[]> {
  const entries = await outbox.read(userId);
  const living = await otherOpenWindows();
  const isMain = noteWindowIdFromLocation() === null;
  const isOurs = ({ madeIn }: OutboxEntry) => madeIn === thisWindow || (isMain && !living.has(madeIn ?? ''));
  // Leaves out outlines, which `saveOutline` sends, and drafts of sections, which are sent only when the user saves
  // them.
  const isReady = (entry: OutboxEntry) =>
    entry.kind !== 'section_draft' &&
    entry.kind !== 'outline_save' &&
    !isEntryActive(entry.seq) &&
    !aside.has(entry.seq);
  return entries.filter((entry) => isOurs(entry) && isReady(entry));
}

const isSent = (entry: OutboxEntry) => entry.kind === 'note_save' && entry.payload.sent;
const isTooSoon = (entry: OutboxEntry) =>
  isSent(entry) && isWithin(recheckDelay(NOTE_RECHECK_MS), entry.lastAttemptAt ?? 0);

/**
 * Groups the changes by note. Leaves out notes whose changes have all been sent, until it is time to check whether the
 * server still has them.
 */
function byNote(entries: readonly OutboxEntry[]): OutboxEntry[][] {
  const notes = new Map<string, OutboxEntry[]>();
  for (const entry of entries) {
    const key = String(entry.meetingId);
    notes.set(key, [...(notes.get(key) ?? []), entry]);
  }
  return [...notes.values()].filter((changes) => !changes.every(isTooSoon));
}

/** Returns the changes to send together: all consecutive texts, or a single change of another kind. */
function nextStep([first, ...rest]: readonly OutboxEntry[]): OutboxEntry[] {
  if (!first) return [];
  if (first.kind !== 'note_save') return [first];
  const end = rest.findIndex(({ kind }) => kind !== 'note_save');
  return [first, ...(end < 0 ? rest : rest.slice(0, end))];
}

const isToBeMade = async ({ userId, meetingId }: OutboxEntry): Promise<boolean> =>
  (await outbox.read(userId)).some((entry) => entry.kind === 'create_note' && entry.meetingId === meetingId);

const sendStep =
  (token: Token, step: readonly OutboxEntry[]): AppThunk<Promise<Id | undefined>> =>
  async (dispatch) => {
    const [entry] = step;
    if (!entry) return undefined;
    if (entry.kind === 'note_save') {
      await dispatch(sendNoteTexts(token, entry.meetingId, step as readonly TextToSend[]));
      return undefined;
    }
    return dispatch(settle(entry, await replayEntry(entry, token)));
  };

interface Stop {
  /** True when the failure affects all changes, for example while the server is down. */
  isGeneral: boolean;
  retryAfterMs: number;
}

function skip(changes: readonly OutboxEntry[]): void {
  for (const { seq } of changes) aside.add(seq);
}

/**
 * Called when the server could not accept `step` yet. Returns null after too many attempts, and then skips `step` and
 * the note's later changes, `left`.
 */
const retryOrSkip =
  (
    failure: RetryableFailure,
    step: readonly OutboxEntry[],
    left: readonly OutboxEntry[],
  ): AppThunk<Promise<Stop | null>> =>
  async (dispatch) => {
    const [first] = step as [OutboxEntry];
    // An error that affects all changes, such as an outage, doesn't count towards the limit.
    const attempts = first.attempts + (failure.kind === 'later' && failure.isGeneral ? 0 : 1);
    await outbox.markAttempt(first.seq, { attempts, lastAttemptAt: Date.now() });
    if (failure.kind === 'rekey') {
      await outbox.rekeyIdempotency(first.seq, `${first.idempotencyKey}-again`);
      return { isGeneral: false, retryAfterMs: 0 };
    }
    if (failure.isGeneral || attempts < MOST_ATTEMPTS) return failure;
    skip([...step, ...left]);
    await dispatch(saveRejectedText(step, { isKept: true }));
    return null;
  };

/**
 * Sends the changes of a note. Returns a `Stop` if some must be retried later, and null if all were sent or skipped.
 */
const sendNote =
  (token: Token, changes: readonly OutboxEntry[], isWanted: () => boolean): AppThunk<Promise<Stop | null>> =>
  async (dispatch) => {
    let left = changes;
    while (left.length > 0 && isWanted()) {
      const step = nextStep(left);
      const [first] = step as [OutboxEntry];
      left = left.slice(step.length);
      if (isLocalNoteId(first.meetingId) && first.kind !== 'create_note') {
        if (await isToBeMade(first)) {
          log.debug(TAG, 'waiting for a create to land first');
          return { isGeneral: false, retryAfterMs: 0 };
        }
        // The note was never created on the server, and no waiting change will create it. So its text is saved as a new
        // note.
        await dispatch(saveRejectedText(step));
        continue;
      }
      try {
        const serverId = await dispatch(sendStep(token, step));
        if (serverId !== undefined) left = left.map((entry) => ({ ...entry, meetingId: serverId }));
      } catch (error) {
        if (!isWanted()) return null;
        const failure = classifyFailure(error);
        const reason = (error as Error)?.message ?? '';
        if (failure.kind !== 'refused') {
          log.debug(TAG, 'retrying later:', reason);
          return dispatch(retryOrSkip(failure, step, left));
        }
        log.warn(TAG, 'the server refused:', reason);
        if (await dispatch(saveRejectedText(step))) continue;
        skip([...step, ...left]);
        return null;
      }
    }
    return null;
  };

const planNextPass =
  (delay: number): AppThunk =>
  (dispatch) => {
    stopSessionTimer(NEXT_PASS);
    startSessionTimer(NEXT_PASS, delay, () => void dispatch(drain()));
  };

/** Plans the next pass after some changes could not be sent. */
const planRetry =
  (stops: readonly Stop[]): AppThunk =>
  (dispatch, getState) => {
    const retryAfterMs = Math.max(...stops.map((stop) => stop.retryAfterMs));
    const delay = Math.max(outboxBackoffMs(getState().aiNotepad.outbox.failedPasses), retryAfterMs);
    heldUntil = retryAfterMs ? monotonicTime() + retryAfterMs : 0;
    log.debug(TAG, `next attempt in ${delay}ms`);
    dispatch(planNextPass(delay));
  };

const pass = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { sessionId } = getState().auth;
  const userId = currentNotesUserId(getState());
  if (!sessionId || !userId) return;
  const isWanted = whileSignedIn(getState);
  const entries = await entriesToSend(userId);
  const known = new Set(entries.map(({ seq }) => seq));
  const notes = byNote(entries);
  const stops: Stop[] = [];
  if (notes.length > 0) {
    dispatch(outboxDrainStarted());
    log.info(TAG, `replaying changes of ${notes.length} note(s)`);
    for (const changes of notes) {
      const stop = await dispatch(sendNote(sessionId, changes, isWanted));
      if (!isWanted()) return;
      if (stop) stops.push(stop);
      if (stop?.isGeneral) break;
    }
  }
  await dispatch(syncOutbox());
  if (!isWanted()) return;
  if (notes.length > 0) dispatch(outboxDrainFinished({ ok: stops.length === 0 }));
  if (stops.length > 0) {
    dispatch(planRetry(stops));
    return;
  }
  const left = await entriesToSend(userId);
  // Text that couldn't be saved in its note is now in a new note, which has to be sent too.
  if (left.some((entry) => !isSent(entry) && !known.has(entry.seq))) needsAnotherPass = true;
  else if (left.some(isSent)) dispatch(planNextPass(recheckDelay(NOTE_RECHECK_MS)));
};

/**
 * Sends the changes that wait on this device. If that is already running, a second pass follows, because the first may
 * miss the latest change. The promise waits for this pass, but not for later ones. Otherwise, a deletion would have to
 * wait until the user stops typing in other notes.
 */
export const drain = (): AppThunk<Promise<void>> => (dispatch, getState) => {
  if (getState().navigation.isOnline === false) return Promise.resolve();
  if (KV.isServerDown) {
    dispatch(planNextPass(SERVER_DOWN_MS));
    return Promise.resolve();
  }
  if (monotonicTime() < heldUntil) {
    log.debug(TAG, 'waiting out a rate limit');
    return Promise.resolve();
  }
  if (next) return next;
  const asked: Promise<void> = (running ?? Promise.resolve())
    .then(async () => {
      // The session has ended meanwhile.
      if (next !== asked) return;
      next = null;
      running = asked;
      do {
        needsAnotherPass = false;
        await dispatch(pass());
      } while (needsAnotherPass && !next && running === asked);
    })
    .catch((failure) => log.error(TAG, failure))
    .finally(() => {
      if (running === asked) running = null;
    });
  next = asked;
  return asked;
};

/** Resolves when the changes that are being sent, or are about to be sent, have been handled. */
export const whenDrained = (): Promise<void> => next ?? running ?? Promise.resolve();
