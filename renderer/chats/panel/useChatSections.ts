import { useDeferredValue, useMemo, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import { blockTyping } from '../../foundation/inputGuard/writing';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import { selectRoomGroups } from '../roomGroups/roomGroupsSlice';
import { ChatPlacements } from '../rows/ChatPlacements';
import { chatNameMatchesSearch } from '../rows/chatNameMatchesSearch';
import { directChatPerson } from '../store/directChatPerson';
import { selectHighlightedChatId } from './chatPanelSelectors';
import { type ChatSections, isChatOrderUnchanged, type SectionChats, sortChats, withRowsOf } from './chatSections';
import { chooseChat } from './chooseChat';

interface Filter {
  /** The search text, trimmed and in lower case. */
  search: string;
  isOnlyUnread: boolean;
  hideMuted: boolean;
}

function shownName({ chats, teamData, peopleData }: RootState, chatId: string): string {
  const chat = chats.byId.get(chatId);
  const named = chat?.isGroupChat ? teamData.teamById.get(chat.teamId) : directChatPerson(chat, peopleData.peopleById);
  return named?.name ?? '';
}

/** Sorts the search results so that names that begin with the search text come first. Enter opens the first result. */
function likeliestFirst(sections: ChatSections, search: string, nameOf: (chatId: string) => string): ChatSections {
  const inOrder = (chats: SectionChats): SectionChats => {
    const found = chats.shown.map((id) => ({ id, name: nameOf(id) }));
    return { ...chats, shown: sortByNameMatch(found, search).map(({ id }) => id) };
  };
  const { pinned, channels, direct } = sections;
  return { ...sections, pinned: inOrder(pinned), channels: inOrder(channels), direct: inOrder(direct) };
}

interface SortedChats {
  sections: ChatSections;
  /** False while the list still shows an earlier order. */
  isSettled: boolean;
}

/** Returns the chats of each section. The chats are sorted again only when a change could move one of them. */
export function useChatSections({ search, isOnlyUnread, hideMuted }: Filter): SortedChats {
  const { getState } = useStore<RootState>();
  const dispatch = useDispatch<AppDispatch>();
  const [places] = useState(() => new ChatPlacements());
  const pinnedChatIds = useSelector((state: RootState) => state.chats.pinnedChatIds);
  // The update is deferred, so that a burst of messages sorts the list only once.
  const version = useDeferredValue(useSelector((state: RootState) => places.update(state)));
  const newestOpenChatIds = useSelector((state: RootState) => state.chats.openChatIds);
  const settledOpenChatIds = useDeferredValue(newestOpenChatIds);
  // The first open chats aren't deferred. Otherwise, the pinned chats would appear alone and look like the whole list.
  const openChatIds = settledOpenChatIds.length > 0 ? settledOpenChatIds : newestOpenChatIds;
  const groups = useSelector(selectRoomGroups);
  // Each change of the two IDs below sorts the chats again. So they are only set when selecting a chat can change the
  // rows: if it is archived, or if it is muted and muted chats are hidden.
  const openArchivedId = useSelector(({ navigation: { selectedChatId } }: RootState) =>
    places.get(selectedChatId)?.isArchived ? selectedChatId : '',
  );
  const openMutedId = useSelector((state: RootState) => {
    const chatId = selectHighlightedChatId(state);
    return hideMuted && places.get(chatId)?.isSilenced ? chatId : '';
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: `version` changes whenever `places` does
  const latest = useMemo(() => {
    const nameOf = (chatId: string) => shownName(getState(), chatId);
    const sections = sortChats({
      pinnedChatIds,
      openChatIds,
      placeOf: (chatId) => places.get(chatId),
      groups,
      selectedChatId: openArchivedId,
      drawnChatId: openMutedId,
      hideMuted,
      isFound: search ? (chatId) => chatNameMatchesSearch(nameOf(chatId), search) : null,
    });
    return search ? likeliestFirst(sections, search, nameOf) : sections;
  }, [getState, places, version, pinnedChatIds, openChatIds, groups, openArchivedId, openMutedId, search, hideMuted]);

  const still = useStableRows({
    latest,
    isStill: isChatOrderUnchanged,
    choice: `${hideMuted} ${isOnlyUnread} ${search}`,
    openGone(row) {
      const chatId = row.querySelector<HTMLElement>('[data-chat-id]')?.dataset.chatId ?? '';
      // The row disappeared just before the click. Its chat opens nevertheless if it still exists.
      if (getState().chats.byId.has(chatId)) dispatch(chooseChat(chatId));
      else blockTyping();
    },
  });
  const sections = useMemo(() => (still === latest ? latest : withRowsOf(latest, still)), [still, latest]);
  return { sections, isSettled: still === latest && openChatIds === newestOpenChatIds };
}
