import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { loadActionItemsAsync } from '../actionItems/loadActionItems';
import { reloadArtifacts } from './loadArtifacts';

/**
 * Milliseconds to wait before loading the finished parts of a note, because the server often reports several in a row.
 */
const GATHER_MS = 400;

interface Batch {
  parts: Set<string>;
  /**
   * True when the server has finished parts that haven't been loaded yet. Even then, `parts` can be empty, because the
   * server may leave out their names.
   */
  isDue: boolean;
  timer?: ReturnType<typeof setTimeout>;
  isRunning: boolean;
}

const batches = new Map<string, Batch>();
atSessionEnd(() => {
  for (const { timer } of batches.values()) clearTimeout(timer);
  batches.clear();
});

const readBatch =
  (meetingId: Id, batch: Batch): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    batch.timer = undefined;
    // An earlier run of this function is still loading, and will also load these parts.
    if (batch.isRunning) return;
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    batch.isRunning = true;
    try {
      while (batch.isDue && !batch.timer && stillSignedIn()) {
        const { parts } = batch;
        batch.parts = new Set();
        batch.isDue = false;
        await dispatch(reloadArtifacts(sessionId, meetingId));
        if (parts.has('action_items')) await dispatch(loadActionItemsAsync(sessionId, meetingId));
      }
    } catch (failure) {
      log.error('[thunks.artifacts/readPartialArtifacts]', failure);
    }
    batch.isRunning = false;
    if (!batch.isDue && batches.get(String(meetingId)) === batch) batches.delete(String(meetingId));
  };

/** Loads the finished parts of a note while the AI is still writing the others. */
export const readPartialArtifacts =
  (meetingId: Id, partNames: readonly string[]): AppThunk =>
  (dispatch) => {
    const key = String(meetingId);
    const batch: Batch = batches.get(key) ?? { parts: new Set(), isDue: true, isRunning: false };
    batches.set(key, batch);
    batch.isDue = true;
    for (const name of partNames) batch.parts.add(name);
    clearTimeout(batch.timer);
    batch.timer = setTimeout(() => void dispatch(readBatch(meetingId, batch)), GATHER_MS);
  };
