import type { AppDispatch } from '../foundation/store/store';
import { onRealtime } from '../realtime/featureHooks';
import { toChannelRow } from '../server/chatAdapters/channelRows';
import { channelsConfigFromServer } from './channelsConfigFromServer';
import { channelsActions } from './channelsSlice';

onRealtime('chatConfigRead', (config) => channelsActions.channelsConfigLoaded(channelsConfigFromServer(config)));

/** What changed of a channel shows in the directory too. Whether the person is in it, their own steps there tell. */
onRealtime('roomRead', ({ room }) => (dispatch: AppDispatch) => {
  const row = toChannelRow(room);
  if (!row) return;
  const { joined: _joined, joinRestriction: _restriction, ...changes } = row;
  dispatch(channelsActions.browseRowUpdated(changes));
});
