import type { AppThunk } from '../../foundation/store/store';
import { selectRecorderCloud } from '../recorderSelectors';
import { loadCloudRecordingsAsync, PAGE_SIZE } from './loadCloudRecordingsAsync';
import { refreshRecordingRow } from './refreshRecordingRow';

/** After a lost connection: nobody tells again what happened meanwhile. A long list stays where the person reads it. */
export const catchUpLibrary = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { phase, items } = selectRecorderCloud(getState());
  if (phase === 'error' || (phase === 'loaded' && items.length <= PAGE_SIZE)) {
    await dispatch(loadCloudRecordingsAsync());
    return;
  }
  const unfinished = items.filter(({ status }) => status !== 'ready' && status !== 'failed');
  await Promise.all(unfinished.map(({ id }) => dispatch(refreshRecordingRow(id))));
};
