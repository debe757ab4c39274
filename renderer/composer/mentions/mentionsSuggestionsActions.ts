import { type AskAiChatAccount, toAskAiAgentPerson } from '../../askAi/chat/toAskAiAgentPerson';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { rememberMentionChannels } from '../../foundation/messageText/channelMentions';
import { nameRank } from '../../foundation/searching/nameRank';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { addNamedPeople } from '../../people/addNamedPeople';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import { onRealtime } from '../../realtime/featureHooks';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import { photoUrl } from '../../server/chatAdapters/photoUrl';
import { chatService } from '../../server/chatService/chatService';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { requireResponse } from '../../server/requireResponse';
import { mentionsSuggestionsActionTypes as types } from './mentionsSuggestionsReducer';
import { nameFits } from './nameFits';
import {
  type Mentionable,
  type MentionablePerson,
  type MentionSuggestion,
  type MentionTrigger,
  toChannelSuggestion,
  toMentionableChannels,
  toMentionables,
  toMentionSuggestion,
} from './toMentionSuggestions';

type RoomId = string | number | null | undefined;

const MOST_PEOPLE = 30;
/**
 * Minimum length of a query that is sent to the server. For shorter ones, the complete list of the room's users is
 * loaded once and filtered here.
 */
const SEARCHED_LENGTH = 2;

const peopleByRoom = new Map<string, Mentionable[]>();
/** Counts the searches. Only the suggestions of the latest search are shown. */
let lookups = 0;
/** False once the server has refused to list channels, for example because group chats are disabled. */
let hasChannels = true;

export const showMentionsSuggestions = (isShow: boolean) => ({ type: types.IS_SHOW_MENTIONS_SUGGESTIONS, isShow });

export const changeStylesMentions = (styles: { top?: string; left?: string }) => ({
  type: types.CHANGE_STYLES,
  styles,
});

export function clearMentionCache(roomId?: string | number): void {
  if (roomId === undefined) peopleByRoom.clear();
  else peopleByRoom.delete(String(roomId));
}
atSessionEnd(() => {
  lookups += 1;
  clearMentionCache();
});
onRealtime('roomMembersChanged', ({ roomId }) => clearMentionCache(roomId));

const showRows =
  (suggestions: MentionSuggestion[], suggestedFor: string): AppThunk =>
  (dispatch) =>
    void dispatch(
      suggestions.length > 0
        ? { type: types.SET_MENTIONS_SUGGESTIONS, suggestions, suggestedFor }
        : showMentionsSuggestions(false),
    );

/**
 * Searches the other members of a room that the user has opened, without asking the server. Like there, only beginnings
 * of words match. Otherwise, "@all" would suggest Callum.
 */
const findKnownMembers = ({ auth, tarnisRealtime, peopleData }: RootState, room: string, query: string) =>
  (tarnisRealtime.membersByRoom[room] ?? []).flatMap((id): Mentionable[] => {
    const { name, photo } = peopleData.peopleById.get(id) ?? {};
    const isFound = name && id !== String(auth.currentUserId) && (nameRank(name, query) ?? 2) < 2;
    return isFound ? [{ id: Number(id), name, avatar_url: photo ?? '' }] : [];
  });

/**
 * Returns the users and groups that can be mentioned in a room. If the query has at least `SEARCHED_LENGTH` letters,
 * the server searches for them.
 */
const readPeople =
  (query: string, roomId: RoomId): AppThunk<Promise<Mentionable[]>> =>
  async (dispatch, getState) => {
    const { selectedChatId } = getState().navigation;
    // The room of a new chat may not exist yet, so this waits until the server has created it.
    const room = String(roomId ?? (await dispatch(lateBound.getChatsActions().roomOfChat(selectedChatId))));
    const isSearched = query.length >= SEARCHED_LENGTH;
    const kept = isSearched ? undefined : peopleByRoom.get(room);
    if (kept) return kept;
    const { auth, chats } = getState();
    const mayCallAll = chats.byId.get(selectedChatId)?.canBroadcastMentions === true;
    const stillSignedIn = whileSignedIn(getState);
    let response: unknown;
    try {
      response = requireResponse(await chatService.mentionableUsers(auth.sessionId, room, isSearched ? query : ''));
    } catch (failure) {
      // During an outage, Enter after "@ana" would send the unfinished message if there were no suggestions.
      const members = findKnownMembers(getState(), room, query);
      if (members.length === 0) throw failure;
      return members;
    }
    if (!stillSignedIn()) return [];
    const found = toMentionables(response).filter(({ kind }) => mayCallAll || !kind);
    const people = found.filter((entry) => !entry.kind);
    const toNamed = ({ id, name, avatar_url }: MentionablePerson) => ({ id, name, photo: photoUrl(avatar_url, null) });
    dispatch(addNamedPeople(people.map(toNamed)));
    if (!isSearched) peopleByRoom.set(room, found);
    return found;
  };

/** Adds Ask AI at the top of the suggested users. If it is already among them, only adds its description. */
const withAskAi =
  (people: readonly Mentionable[]): AppThunk<readonly Mentionable[]> =>
  (dispatch, getState) => {
    const account = getState().auth.conf.AskAiChatAccount as (AskAiChatAccount & { description?: string }) | undefined;
    if (!account?.id) return people;
    const { id, name } = toAskAiAgentPerson(account);
    const description = account.description ?? null;
    if (people.some((entry) => !entry.kind && entry.id === id)) {
      return people.map((entry) => (!entry.kind && entry.id === id ? { ...entry, description } : entry));
    }
    if (!getState().peopleData.peopleById.get(id)) dispatch(addUpdatePeopleData(toAskAiAgentPerson(account)));
    return [{ id, name, avatar_url: account.avatar_url ?? '', description }, ...people];
  };

/** Sorts the suggestions. "@a" suggests Ana before @all, but "@all" suggests @all before Sally. */
function likeliestFirst(people: readonly Mentionable[], query: string): readonly Mentionable[] {
  const text = query.trim().toLowerCase();
  if (!text) return people;
  const ranked = sortByNameMatch(people, text);
  const isCalled = ({ name }: Mentionable) => (nameRank(name, text) ?? 2) < 2;
  const isAudience = ({ kind }: Mentionable) => kind !== undefined;
  const placeOf = (each: Mentionable) => (isCalled(each) ? 0 : 2) + (isAudience(each) ? 1 : 0);
  return ranked.sort((one, other) => placeOf(one) - placeOf(other));
}

const findPeople =
  (query: string, roomId: RoomId): AppThunk<Promise<MentionSuggestion[]>> =>
  async (dispatch) => {
    const people = dispatch(withAskAi(likeliestFirst(await dispatch(readPeople(query.trim(), roomId)), query)));
    const found = people.filter(({ name }) => nameFits(name, query)).slice(0, MOST_PEOPLE);
    return found.map(toMentionSuggestion);
  };

const findChannels =
  (query: string): AppThunk<Promise<MentionSuggestion[]>> =>
  async (_dispatch, getState) => {
    const response = requireResponse(await chatService.mentionableChannels(getState().auth.sessionId, query.trim()));
    const channels = toMentionableChannels(response);
    rememberMentionChannels(channels);
    return sortByNameMatch(channels, query).map(toChannelSuggestion);
  };

/** Returns the first suggestion for a word such as @ana. Undefined when there is none. */
export const findMention =
  (word: string, roomId: RoomId): AppThunk<Promise<MentionSuggestion | undefined>> =>
  async (dispatch) => {
    const query = word.slice(1);
    const [first] = await dispatch(word.startsWith('#') ? findChannels(query) : findPeople(query, roomId));
    return first;
  };

const lookUpPeople =
  (query: string, roomId: RoomId): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    lookups += 1;
    const lookup = lookups;
    try {
      const found = await dispatch(findPeople(query, roomId));
      if (lookup === lookups) dispatch(showRows(found, `@${query}`));
    } catch (failure) {
      log.error('[MentionsSuggestions Action]: getMentionsSuggestionsListAsync ', (failure as Error)?.stack ?? failure);
      // After a failed search, the popup stays open if it still shows earlier suggestions.
      const isEmpty = getState().mentionsSuggestions.suggestions.length === 0;
      if (lookup === lookups && isEmpty) dispatch(showMentionsSuggestions(false));
    }
  };

const lookUpChannels =
  (query: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    lookups += 1;
    const lookup = lookups;
    if (!hasChannels) {
      dispatch(showMentionsSuggestions(false));
      return;
    }
    try {
      const found = await dispatch(findChannels(query));
      if (lookup === lookups) dispatch(showRows(found, `#${query}`));
    } catch (failure) {
      if (lookup !== lookups) return;
      const { code } = toServerRefusal(failure);
      if (isMissingOrForbidden(failure) || code === 'group_chats_disabled') hasChannels = false;
      else log.warn('[MentionsSuggestions/channels]', code ?? 'request failed');
      dispatch(showMentionsSuggestions(false));
    }
  };

export const getMentionsSuggestionsListAsync = (query: string, roomId: RoomId, trigger: MentionTrigger) =>
  trigger === '#' ? lookUpChannels(query) : lookUpPeople(query, roomId);
