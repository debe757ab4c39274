/*
 * Connects the view for browsing channels to the store. The typed text lives here as local state,
 * while the results and the query that they belong to live in the store. Typing changes the local
 * text at once and the query only after a pause.
 */
import { useCallback, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import {
  browseChannelsAsync,
  closeBrowseChannels,
  joinChannelAsync,
  openBrowsedChannel,
} from '../../../channels/browseChannels';
import { selectBrowse, selectCanCreateChannels } from '../../../channels/channelsSelectors';
import { channelsActions } from '../../../channels/channelsSlice';
import { openCreateChannel } from '../../../channels/createChannel';
import { CREATE_CHANNEL_SEARCH_DELAY_MS } from '../../../channels/createChannelSearchDelay';
import { useTypingPause } from '../../../foundation/searching/useTypingPause';
import type { AppDispatch } from '../../../foundation/store/store';
import type { ChannelRow } from '../../../server/chatAdapters/records';
import { BrowseChannelsView } from './BrowseChannelsView';

export function BrowseChannelsContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const browse = useSelector(selectBrowse);
  const canCreate = useSelector(selectCanCreateChannels);
  // Read from the store only on mount: the last search is there when the view opens, and later
  // changes of `browse.q` don't overwrite what the user types.
  const [query, setQuery] = useState(browse.q);
  const atPause = useTypingPause(CREATE_CHANNEL_SEARCH_DELAY_MS);
  // `join` and `open` stay the same while the user types, so the memoized rows needn't render for
  // each letter.
  const join = useCallback((row: ChannelRow) => void dispatch(joinChannelAsync(row)), [dispatch]);
  const open = useCallback((row: ChannelRow) => dispatch(openBrowsedChannel(row)), [dispatch]);
  return (
    <BrowseChannelsView
      browse={browse}
      canCreate={canCreate}
      query={query}
      onQuery={(text) => {
        setQuery(text);
        // Only the request is trimmed: the field keeps "rel " while "rel" is searched. A new
        // search starts at page 1, because the old page number belongs to other results.
        atPause(() => void dispatch(browseChannelsAsync({ q: text.trim(), page: 1 })));
      }}
      onBrowse={(change) => void dispatch(browseChannelsAsync(change))}
      onJoin={join}
      onOpen={open}
      onCreate={() => dispatch(openCreateChannel())}
      onDismissError={() => dispatch(channelsActions.browseErrorCleared())}
      onClose={() => dispatch(closeBrowseChannels())}
    />
  );
}
