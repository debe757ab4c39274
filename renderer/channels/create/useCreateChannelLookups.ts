import { useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import type { AvatarSuggestion } from '../../server/chatAdapters/records';
import {
  type ChannelGroups,
  listChannelGroupsAsync,
  similarChannelsAsync,
  suggestChannelAvatarAsync,
} from '../createChannel';
import { type PeopleSearch, searchPeopleAsync } from '../searchPeopleAsync';
import { useDelay, useDelayedSearch } from './useDelayedSearch';

const nobody: PeopleSearch = { people: [], error: null };
const noGroups: ChannelGroups = { groups: [], hasMore: false, error: null };

/** A picture for the channel, made up from its name and topic as they are typed. */
function useAvatarSuggestion(dispatch: AppDispatch) {
  const [suggestion, setSuggestion] = useState<AvatarSuggestion | null>(null);
  const newest = useRef(0);
  const hasCome = useRef(false);
  const isUnavailable = useRef(false);
  const later = useDelay();
  const ask = async (name: string, topic: string, asked: number) => {
    const answer = await dispatch(suggestChannelAvatarAsync(name, topic));
    if (asked !== newest.current) return;
    if (answer) {
      hasCome.current = true;
      setSuggestion(answer);
    } else if (!hasCome.current) isUnavailable.current = true;
  };
  const suggestFor = (name: string, topic: string) => {
    const asked = ++newest.current;
    if (!name.trim()) setSuggestion(null);
    later(name.trim() && !isUnavailable.current ? () => void ask(name, topic, asked) : undefined);
  };
  return { suggestion, suggestFor };
}

/** What the dialog asks the server while somebody types. */
export function useCreateChannelLookups() {
  const dispatch = useDispatch<AppDispatch>();
  const { suggestion, suggestFor } = useAvatarSuggestion(dispatch);
  const laterSimilar = useDelay();
  const people = useDelayedSearch({ search: (text) => dispatch(searchPeopleAsync(text)), none: nobody });
  const groups = useDelayedSearch({
    search: (text) => dispatch(listChannelGroupsAsync(text)),
    none: noGroups,
    searchesBlank: true,
  });
  return {
    suggestion,
    people,
    groups,
    nameTyped(name: string, topic: string) {
      laterSimilar(() => void dispatch(similarChannelsAsync(name)));
      suggestFor(name, topic);
    },
    topicTyped: suggestFor,
  };
}

export type CreateChannelLookups = ReturnType<typeof useCreateChannelLookups>;
