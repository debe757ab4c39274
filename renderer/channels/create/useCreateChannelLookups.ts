/*
 * Bundles the searches and suggestions that the dialog needs while the user types. People and
 * groups each have their own typed search, while the name starts two things after a pause: a
 * search for similar channels and a request for a picture. Similar channels go to the store, and
 * the other results are returned from the hook.
 */
import { useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import type { AppDispatch } from '../../foundation/store/store';
import type { AvatarSuggestion } from '../../server/chatAdapters/records';
import {
  type ChannelGroups,
  listChannelGroupsAsync,
  similarChannelsAsync,
  suggestChannelAvatarAsync,
} from '../createChannel';
import { CREATE_CHANNEL_SEARCH_DELAY_MS as WAIT_MS } from '../createChannelSearchDelay';
import { type PeopleSearch, searchPeopleAsync } from '../searchPeopleAsync';

const nobody: PeopleSearch = { people: [], error: null };
const noGroups: ChannelGroups = { groups: [], hasMore: false, error: null };

/** Suggests a picture while the name and the topic are typed. */
function useAvatarSuggestion(dispatch: AppDispatch) {
  const [suggestion, setSuggestion] = useState<AvatarSuggestion | null>(null);
  // These two are refs because changing them needs no new render. They tell a server that never
  // gave a suggestion from one that merely has none for the current text.
  const hasCome = useRef(false);
  const isUnavailable = useRef(false);
  const atPause = useTypingPause(WAIT_MS);
  const ask = async (name: string, topic: string, signal: AbortSignal) => {
    const result = await dispatch(suggestChannelAvatarAsync(name, topic));
    // An outdated answer must neither replace the suggestion nor mark the feature as unavailable,
    // so this check comes first.
    if (signal.aborted) return;
    if (result) {
      hasCome.current = true;
      // If the first answer is null, no more requests are made while the dialog's hook lives.
      // After one success, a later null keeps the last picture and the requests go on.
      setSuggestion(result);
    } else if (!hasCome.current) isUnavailable.current = true;
  };
  const suggestFor = (name: string, topic: string) => {
    // Removes the picture at once, without waiting for the pause, because it belonged to a name
    // that is gone.
    if (!name.trim()) setSuggestion(null);
    atPause(name.trim() && !isUnavailable.current ? (signal) => ask(name, topic, signal) : undefined);
  };
  return { suggestion, suggestFor };
}

/** Requests of the dialog that run while the user is typing. */
export function useCreateChannelLookups() {
  const dispatch = useDispatch<AppDispatch>();
  const { suggestion, suggestFor } = useAvatarSuggestion(dispatch);
  const atNamePause = useTypingPause(WAIT_MS);
  const people = useTypedSearch({ waitMs: WAIT_MS, search: (text) => dispatch(searchPeopleAsync(text)), none: nobody });
  const groups = useTypedSearch({
    waitMs: WAIT_MS,
    // A blank text is searched too, so the groups can be listed before the user types anything.
    search: (text) => dispatch(listChannelGroupsAsync(text)),
    none: noGroups,
    searchesBlank: true,
  });
  return {
    suggestion,
    people,
    groups,
    nameTyped(name: string, topic: string) {
      // Runs for blank and short names as well, because the thunk then empties the list of similar
      // channels.
      atNamePause(() => void dispatch(similarChannelsAsync(name)));
      suggestFor(name, topic);
    },
    topicTyped: suggestFor,
  };
}

export type CreateChannelLookups = ReturnType<typeof useCreateChannelLookups>;
