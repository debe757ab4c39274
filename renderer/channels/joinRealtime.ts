import type { AppDispatch } from '../foundation/store/store';
import { onRealtime } from '../realtime/featureHooks';
import { toChannelRow } from '../server/chatAdapters/channelRows';
import { channelsConfigFromServer } from './channelsConfigFromServer';
import { channelsActions } from './channelsSlice';

onRealtime('chatConfigRead', (config) => channelsActions.channelsConfigLoaded(channelsConfigFromServer(config)));

/**
 * Updates the channel's row in the directory. `joined` is left out, because it is updated when the user joins or
 * leaves.
 */
onRealtime('roomRead', ({ room }) => (dispatch: AppDispatch) => {
  const row = toChannelRow(room);
  if (!row) return;
  const { joined: _joined, joinRestriction: _restriction, ...changes } = row;
  dispatch(channelsActions.browseRowUpdated(changes));
});
