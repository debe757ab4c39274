/*
 * Carries a note's AI-written parts between the store and this device. Writing picks the finished
 * parts out of the state and passes them to `writeCopy`. Reading fetches that copy together with
 * the cached note itself and dispatches both in a single action. Either way, storage errors are
 * logged and not passed on to the caller.
 */
import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteCopyHydrated } from '../aiNotepadSlice';
import type { NotepadMeeting } from '../records/meetingRecords';
import { sharedLoads } from '../sharedLoads';
import type { AiNotepadState } from '../state/aiNotepadState';
import { currentNotesUserId } from './currentNotesUserId';
import { type NoteCopy, readCopy, writeCopy } from './noteCopyStore';
import { noteCompleteInMemory } from './noteInMemory';
import { isLocalNoteId, notesCacheKey } from './noteKeys';
import { getOne } from './notesStore';

/**
 * Takes only parts that have finished loading; null marks a part that isn't known. Returns null if
 * that is true of all three.
 */
function copyOf(notepad: AiNotepadState, key: string): NoteCopy | null {
  const artifacts = notepad.artifactsByMeeting[key];
  const actionItems = notepad.actionItemsByMeeting[key];
  const transcript = notepad.transcriptByMeeting[key];
  // Stored artifacts are never marked as loading. The last segment of a partial transcript is left
  // out, so three segments become two. IDs without an action item are skipped.
  const copy: NoteCopy = {
    artifacts: artifacts?.status === 'ready' ? { ...artifacts, loading: false } : null,
    actionItems: actionItems ? actionItems.allIds.flatMap((id) => actionItems.byId[id] ?? []) : null,
    transcript:
      transcript && !transcript.isLoading
        ? {
            ready: transcript.ready !== false,
            segments: transcript.isPartial ? transcript.segments.slice(0, -1) : transcript.segments,
          }
        : null,
  };
  // An empty list of action items counts as a known part, so a note without any still gets a copy.
  return copy.artifacts || copy.actionItems || copy.transcript ? copy : null;
}

/**
 * Stores the AI-written parts of a loaded note, so that they are shown at once the next time, even offline. Never
 * rejects.
 */
export const writeNoteCopy =
  (id: Id): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const state = getState();
    const userId = currentNotesUserId(state);
    const copy = copyOf(state.aiNotepad, String(id));
    // The check of `byId` keeps a note that is no longer in the store from being written to the
    // device.
    if (isLocalNoteId(id) || !userId || !copy || !state.aiNotepad.meetings.byId.has(id)) return;
    try {
      await writeCopy(userId, String(id), copy);
    } catch (failure) {
      log.error('[aiNotepad/noteCopy] write', failure);
    }
  };

/**
 * Returns null for a missing row, another row version or a record without an ID, so the caller can
 * treat them all as not stored.
 */
async function readDetail(userId: string, id: Id): Promise<NotepadMeeting | null> {
  const row = await getOne('notesCacheStore', notesCacheKey(userId, id) ?? '');
  const meeting = row?.v === 1 && isRecord(row.meeting) ? (row.meeting as unknown as NotepadMeeting) : null;
  return meeting?.id ? meeting : null;
}

const loads = sharedLoads<boolean>();

/** Adds missing parts of a note from the copy on this device. Returns true if anything was added. */
export const readNoteCopy =
  (id: Id): AppThunk<Promise<boolean>> =>
  (dispatch, getState) =>
    loads.join(String(id), async () => {
      const userId = currentNotesUserId(getState());
      // Skips the storage when memory already holds the whole note.
      if (isLocalNoteId(id) || !userId || noteCompleteInMemory(getState().aiNotepad, id)) return false;
      const stillSignedIn = whileSignedIn(getState);
      try {
        const [copy, detail] = await Promise.all([readCopy(userId, String(id)), readDetail(userId, id)]);
        // Checked after the reads, because the user may have signed out meanwhile and the note
        // must not enter another session's state.
        if ((!copy && !detail) || !stillSignedIn()) return false;
        // Taken right before the dispatch, with no await between, so a difference afterwards comes
        // from this action. If the reducer changes nothing, the state remains the same object and
        // the result is false.
        const before = getState().aiNotepad;
        const { artifacts, actionItems, transcript } = copy ?? {};
        // Parts without a stored value are left out of the action instead of being sent as null.
        dispatch(
          noteCopyHydrated({
            meetingId: id,
            ...(detail && { detail }),
            ...(artifacts && { artifacts }),
            ...(actionItems && { actionItems }),
            ...(transcript && { transcript }),
          }),
        );
        return getState().aiNotepad !== before;
      } catch (failure) {
        log.error('[aiNotepad/noteCopy] read', failure);
        return false;
      }
    });
