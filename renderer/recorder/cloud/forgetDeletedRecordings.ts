import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { sessionTokenOf } from '../recorderChecks';
import { cloudItemRemoved } from '../recorderSlice';
import { findRecording } from '../service/findRecording';
import type { Token } from '../service/recorderRequest';
import { recorderService } from '../service/recorderService';

const PAGE_SIZE = 100;

/** Returns the ids that are missing in the server's list of the user's own recordings. */
async function findUnlisted(token: Token, ids: readonly number[]): Promise<number[]> {
  let unlisted = ids;
  for (let cursor: number | null = 0; cursor !== null && unlisted.length > 0; ) {
    const page: Awaited<ReturnType<typeof recorderService.listRecordings>> = await recorderService.listRecordings(
      token,
      { scope: 'mine', limit: PAGE_SIZE, cursor },
    );
    const listed = new Set(page.recordings.map(({ id }) => id));
    unlisted = unlisted.filter((id) => !listed.has(id));
    cursor = page.nextCursor;
  }
  return [...unlisted];
}

/**
 * Asks the server which recordings were deleted on other devices, because there are no events about this. Their
 * captures then no longer count as uploaded. Returns false after an error or a sign-out.
 */
export const forgetDeletedRecordings =
  (remembered: readonly number[]): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    const stillSignedIn = whileSignedIn(getState);
    try {
      for (const id of await findUnlisted(token, remembered)) {
        if (await findRecording(token, id)) continue;
        if (!stillSignedIn()) return false;
        dispatch(cloudItemRemoved(id));
        await platform.recorderBridge.cloudIndexRemove(id);
      }
      return stillSignedIn();
    } catch (failure) {
      log.warn('[recorder/cloud] what is uploaded could not be checked', failure);
      return false;
    }
  };
