import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { loadActionItemsAsync } from '../actionItems/loadActionItems';
import { reloadArtifacts } from './loadArtifacts';

/** Parts are announced one by one, often several at a time. */
const GATHER_MS = 400;

interface Batch {
  parts: Set<string>;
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
    // What is announced during a reading is read after it.
    if (batch.isRunning) return;
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    batch.isRunning = true;
    try {
      while (batch.parts.size > 0 && !batch.timer && stillSignedIn()) {
        const { parts } = batch;
        batch.parts = new Set();
        await dispatch(reloadArtifacts(sessionId, meetingId));
        if (parts.has('action_items')) await dispatch(loadActionItemsAsync(sessionId, meetingId));
      }
    } catch (failure) {
      log.error('[thunks.artifacts/readPartialArtifacts]', failure);
    }
    batch.isRunning = false;
    if (batch.parts.size === 0 && batches.get(String(meetingId)) === batch) batches.delete(String(meetingId));
  };

/** The server has finished some parts of a note that it is still writing. */
export const readPartialArtifacts =
  (meetingId: Id, partNames: readonly string[]): AppThunk =>
  (dispatch) => {
    const key = String(meetingId);
    const batch = batches.get(key) ?? { parts: new Set<string>(), isRunning: false };
    batches.set(key, batch);
    for (const name of partNames) batch.parts.add(name);
    clearTimeout(batch.timer);
    batch.timer = setTimeout(() => void dispatch(readBatch(meetingId, batch)), GATHER_MS);
  };
