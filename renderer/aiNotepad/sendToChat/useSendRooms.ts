/*
 * Supplies the chats in which a note can be posted, along with a loading status and a way to
 * retry. Chats come from the store when at least one pinned or open chat is there. Otherwise they
 * are requested from the server and kept in the component's own state, not in the store. Both
 * sources go through the same filter, so read-only chats are left out either way.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useSelector, useStore } from 'react-redux';
import { toRoomRows } from '../../chats/rooms/roomRows';
import { log } from '../../foundation/log/log';
import type { RootState } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { requireResponse } from '../../server/requireResponse';
import { collectSendRooms } from './sendRooms';

const MOST_ROOMS = 100;

/** Loads the chats if there are none yet, for example in a note window or right after the start of the app. */
function useReadChats(isWanted: boolean) {
  const { getState } = useStore<RootState>();
  const [chats, setChats] = useState<readonly Chat[] | null>(null);
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    // A failure also stops the effect, so that it doesn't send requests in a loop. Clearing
    // hasFailed is what starts the next attempt.
    if (!isWanted || chats || hasFailed) return;
    // The cleanup sets this to false, so a response that arrives after unmounting or a newer run
    // is dropped.
    let isShown = true;
    const read = async () => {
      try {
        const response = requireResponse(
          await chatService.listRooms(getState().auth.sessionId, { perPage: MOST_ROOMS }),
        );
        const rows = requireResponse(toRoomRows(response));
        if (isShown) setChats(rows.map(({ chat }) => chat));
      } catch (failure) {
        log.error('[SendToChatModal/rooms]', failure);
        if (isShown) setFailed(true);
      }
    };
    void read();
    return () => {
      isShown = false;
    };
  }, [isWanted, chats, hasFailed, getState]);
  const retry = useCallback(() => setFailed(false), []);
  return { chats, hasFailed, retry };
}

export function useSendRooms() {
  const pinnedChatIds = useSelector(({ chats }: RootState) => chats.pinnedChatIds);
  const openChatIds = useSelector(({ chats }: RootState) => chats.openChatIds);
  const chatsById = useSelector(({ chats }: RootState) => chats.byId);
  const teamById = useSelector(({ teamData }: RootState) => teamData.teamById);
  const peopleById = useSelector(({ peopleData }: RootState) => peopleData.peopleById);
  // A note window has the IDs of the chats, but not the chats.
  const isListed = [...pinnedChatIds, ...openChatIds].some((id) => chatsById.get(id));
  const { chats, hasFailed, retry } = useReadChats(!isListed);
  const rooms = useMemo(() => {
    const people = { teamById, peopleById };
    if (isListed) return collectSendRooms({ chatIds: [...pinnedChatIds, ...openChatIds], chatsById, ...people });
    // Gives the loaded chats the same table form as the store. While nothing is loaded, the result
    // is an empty list.
    const read = Table.of<Chat>(Object.fromEntries((chats ?? []).map((chat) => [chat.id, chat])));
    return collectSendRooms({ chatIds: (chats ?? []).map(({ id }) => id), chatsById: read, ...people });
  }, [isListed, pinnedChatIds, openChatIds, chatsById, teamById, peopleById, chats]);
  // The store wins over an earlier failure: once a listed chat appears there, the status is ready.
  const status: 'ready' | 'failed' | 'loading' = isListed || chats ? 'ready' : hasFailed ? 'failed' : 'loading';
  return { status, rooms, retry };
}
