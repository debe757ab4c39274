/*
 * Passes each connection state to the realtime slice first and then to the presence code, which
 * can therefore rely on that order.
 */
import type { AppThunk } from '../../foundation/store/store';
import { presenceConnectionChanged } from '../presence/presenceSubscriptions';
import { tarnisRealtimeSliceActions } from '../state/tarnisRealtimeSlice';

export const connectionStateChanged =
  (state: string): AppThunk =>
  (dispatch) => {
    dispatch(tarnisRealtimeSliceActions.connectionStateChanged(state));
    dispatch(presenceConnectionChanged(state));
  };
