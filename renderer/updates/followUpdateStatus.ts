import { platform } from '../foundation/platform/platform';
import type { AppThunk } from '../foundation/store/store';
import { updateStatusReceived } from './appUpdateSlice';

export const loadUpdateStatus = (): AppThunk<Promise<void>> => async (dispatch) => {
  const state = await platform.updates.getState();
  if (state) dispatch(updateStatusReceived(state));
};

/** Copies the state of updates from the host to the store. Returns a function that stops this. */
export const followUpdateStatus =
  (onShow: () => void): AppThunk<() => void> =>
  (dispatch) => {
    const endings = [
      platform.updates.onState((state) => dispatch(updateStatusReceived(state))),
      platform.updates.onShow(onShow),
    ];
    return () => {
      for (const end of endings) end();
    };
  };
