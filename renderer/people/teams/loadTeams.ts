import { updateChatByTeamId } from '../../chats/lifecycle/chatUpdates';
import { readChatOverlay } from '../../chats/store/chatOverlay';
import { log } from '../../foundation/log/log';
import { askedNow } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { roomFieldsOf } from '../../server/chatAdapters/roomTests';
import { toChat } from '../../server/chatAdapters/toChat';
import { chatService } from '../../server/chatService/chatService';
import { addUpdateTeamData } from './addUpdateTeamData';
import { toTeamRecord } from './toTeamRecord';

/** Reads a room again: its record, and what its chat shows of it. */
export const getTeamDataAsync =
  (roomId: string | number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const id = Number.parseInt(String(roomId), 10);
    if (!id) {
      log.error('[Team Action] Null Id ');
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    const asked = askedNow();
    try {
      const room = await chatService.getRoom(getState().auth.sessionId, id);
      const told = room && toChat(room);
      if (!told || !stillSignedIn()) return;
      // What was changed here meanwhile, such as a mute, is newer than the answer.
      const chat = { ...told, ...readChatOverlay(told.id, asked) };
      dispatch(addUpdateTeamData(toTeamRecord(room, chat)));
      dispatch(updateChatByTeamId(id, roomFieldsOf(chat)));
    } catch (failure) {
      log.error('[Team Action] getTeamDataAsync', (failure as Error)?.stack);
    }
  };
