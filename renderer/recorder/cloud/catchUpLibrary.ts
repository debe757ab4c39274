import type { AppThunk } from '../../foundation/store/store';
import { selectRecorderCloud } from '../recorderSelectors';
import { loadCloudRecordingsAsync, PAGE_SIZE } from './loadCloudRecordingsAsync';
import { refreshRecordingRow } from './refreshRecordingRow';

/**
 * Updates the library after a lost connection, because missed events are not repeated. If the list has several pages,
 * reloads only the unprocessed recordings, so that the list doesn't shrink to its first page.
 */
export const catchUpLibrary = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { phase, items } = selectRecorderCloud(getState());
  if (phase === 'error' || (phase === 'loaded' && items.length <= PAGE_SIZE)) {
    await dispatch(loadCloudRecordingsAsync());
    return;
  }
  const unfinished = items.filter(({ status }) => status !== 'ready' && status !== 'failed');
  await Promise.all(unfinished.map(({ id }) => dispatch(refreshRecordingRow(id))));
};
