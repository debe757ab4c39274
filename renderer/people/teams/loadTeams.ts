import { updateChatByTeamId } from '../../chats/lifecycle/chatUpdates';
import { readChatOverlay } from '../../chats/store/chatOverlay';
import { webComposeLink } from '../../foundation/addresses';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { openTenantLink } from '../../links/openTenantLink';
import { roomFieldsOf } from '../../server/chatAdapters/roomKinds';
import { toChat } from '../../server/chatAdapters/toChat';
import { eachOf, isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { requireResponse } from '../../server/requireResponse';
import { addUpdateTeamData } from './addUpdateTeamData';
import { roomTeamFromPayload } from './roomTeamFromPayload';
import {
  addTeams,
  setIsDirty,
  setProgress,
  setStopPagination,
  setTeamIds,
  storedTeams,
  TEAMS_PAGE,
  type Team,
} from './teamDataSlice';

/** Reloads a room and updates its record and its chat. */
export const getTeamDataAsync =
  (roomId: string | number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const id = Number.parseInt(String(roomId), 10);
    if (!id) {
      log.error('[Team Action] Null Id ');
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    const asked = nextRequestNumber();
    try {
      const room = await chatService.getRoom(getState().auth.sessionId, id);
      const told = room && toChat(room);
      if (!told || !stillSignedIn()) return;
      // Keeps what the user has changed while the room was loading. For example, they may have muted the chat.
      const chat = { ...told, ...readChatOverlay(told.id, asked) };
      dispatch(addUpdateTeamData(roomTeamFromPayload(room, chat)));
      const { teamIds } = getState().teamData;
      if (!teamIds.includes(id)) dispatch(setTeamIds([id, ...teamIds]));
      dispatch(updateChatByTeamId(id, roomFieldsOf(chat)));
    } catch (failure) {
      log.error('[Team Action] getTeamDataAsync', (failure as Error)?.stack);
    }
  };

function toTeam(room: unknown): Team | null {
  const chat = toChat(room);
  return chat?.isGroupChat && chat.teamId ? roomTeamFromPayload(room as Payload, chat) : null;
}

/** Loads a page of the user's groups and channels into `teamIds`. The search text is ignored. */
export const getAllChatTeamDataAsync =
  (_search = '', perPage = TEAMS_PAGE, offset = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { teamData, auth } = getState();
    if (teamData.inProgress || (teamData.stopPagination && offset !== 0)) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(setProgress(true));
    try {
      const page = Math.floor(offset / perPage) + 1;
      const response: unknown = requireResponse(await chatService.listRooms(auth.sessionId, { page, perPage }));
      if (!stillSignedIn()) return;
      const rooms = isPayload(response) ? (response.rooms ?? response.conversations) : response;
      const read = eachOf(rooms, toTeam);
      const teams = Object.fromEntries(read.map((team) => [team.id, team]));
      const known = offset > 1 ? getState().teamData.teamIds : [];
      const teamIds = [...new Set([...known, ...read.map(({ id }) => id)])];
      if (read.length > 0) dispatch(addTeams({ teams }));
      // The last page is the one with fewer rooms than requested, including the direct chats that this list doesn't
      // show.
      dispatch(setStopPagination(!Array.isArray(rooms) || rooms.length < perPage));
      dispatch(setIsDirty(false));
      dispatch(setTeamIds(teamIds));
      if (offset !== 0) return;
      localStorage.setItem('teamIds', JSON.stringify(teamIds));
      localStorage.setItem('teamById', JSON.stringify({ ...storedTeams(), ...teams }));
    } catch (failure) {
      log.error('[Team Action] getAllChatTeamDataAsync', failure);
      if (stillSignedIn()) dispatch(handleCommonErr(failure, '[team panel action getAllChatTeamDataAsync]'));
    } finally {
      if (stillSignedIn()) dispatch(setProgress(false));
    }
  };

/** Shortens the list of groups and channels to its first page. */
export const removeExtraTeam = (): AppThunk => (dispatch, getState) => {
  const { teamIds } = getState().teamData;
  if (teamIds.length > TEAMS_PAGE) dispatch(setTeamIds(teamIds.slice(0, TEAMS_PAGE)));
};

/** Opens the website's page for writing messages, because the website has no page for a single room. */
export const openTeamOnWeb =
  (_roomId: string | number): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    try {
      await openTenantLink(webComposeLink(AppNav.Get().Domain), getState().auth.sessionId);
    } catch (failure) {
      log.error('[teamActions] openTeamOnWeb', failure);
    }
  };
