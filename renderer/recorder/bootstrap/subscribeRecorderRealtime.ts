/*
 * Connects the push channel of the signed-in user to the receivers in the inbox, and records in
 * the store that push events are in use.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import { subscribeRecorderInbox } from '../../realtime/pusher/recorderChannels';
import { catchUpLibrary } from '../cloud/catchUpLibrary';
import { realtimeSet } from '../recorderSlice';
import { recorderBusinessId, recorderUserId } from './recorderIdentity';
import { receiveEngagement, receiveFirstView, receiveRecordingStatus } from './recorderInbox';

// Registered once, when the module is loaded, and not again with each subscription.
onRealtime('appsStale', catchUpLibrary);

export const subscribeRecorderRealtime = (): AppThunk => (dispatch, getState) => {
  const userId = recorderUserId(getState());
  // The channel's name contains the user ID. Without one there's nothing to subscribe to, and
  // `realtime` isn't set.
  if (userId === null) return;
  const businessId = recorderBusinessId(getState());
  log.debug('[recorder/realtime] subscribeInbox', { userId, businessId });
  subscribeRecorderInbox(userId, businessId, {
    onRecordingStatus: (payload) => dispatch(receiveRecordingStatus(payload)),
    onRecordingFirstView: (payload) => dispatch(receiveFirstView(payload)),
    onRecordingEngagement: (payload) => dispatch(receiveEngagement(payload)),
  });
  dispatch(realtimeSet(true));
};
