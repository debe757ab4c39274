import type { AppDispatch } from '../foundation/store/store';
import { onRealtime } from '../realtime/featureHooks';
import { toChannelRow } from '../server/chatAdapters/channelRows';
import { channelsConfigFromServer } from './channelsConfigFromServer';
import { channelsActions } from './channelsSlice';

onRealtime('chatConfigLoaded', (config) => channelsActions.channelsConfigLoaded(channelsConfigFromServer(config)));

/**
 * Updates a channel in the directory whenever the server has sent new data about it. `joined` is left out, because it
 * changes only when the user joins or leaves.
 */
onRealtime('roomReloaded', ({ room }) => (dispatch: AppDispatch) => {
  const row = toChannelRow(room);
  if (!row) return;
  const { joined: _joined, joinRestriction: _restriction, ...changes } = row;
  dispatch(channelsActions.browseRowUpdated(changes));
});
