import { z } from 'zod';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import { markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { savedEntries } from '../../foundation/session/savedEntries';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { text } from '../../server/apiSchemas/schemaParts';
import { returnTextToDraft } from '../send/returnTextToDraft';

/**
 * Unsaved edits of scheduled messages, keyed by room and message ID. They survive a restart. Mentions look like
 * @[Ana](mention:7).
 */
const { read, keep } = savedEntries('scheduledEdits', z.record(z.string(), text));

type RoomId = number | string | null;

const placeOf = (roomId: RoomId) => `room ${roomId}`;

export const readCorrections =
  (roomId: RoomId): AppThunk<Record<string, string>> =>
  (_dispatch, getState) =>
    read(selectAccountKey(getState()) ?? '', placeOf(roomId)) ?? {};

/** Stores the unsaved text of a scheduled message. Null deletes the stored text. */
export const saveCorrection =
  (roomId: RoomId, id: number | string, words: string | null): AppThunk =>
  (dispatch, getState) => {
    const { [id]: _known, ...others } = dispatch(readCorrections(roomId));
    const all = words === null ? others : { ...others, [id]: words };
    keep(selectAccountKey(getState()) ?? '', placeOf(roomId), Object.keys(all).length > 0 ? all : null);
  };

/** If a scheduled message was sent while the user was editing it, the edited text is moved to the chat's composer. */
export const returnCorrectionsToComposer =
  (roomId: number | string): AppThunk =>
  (dispatch, getState) => {
    const { byRoom, busy } = getState().scheduled;
    const chatId = findChatByRoomId(getState(), roomId)?.id;
    for (const [id, words] of Object.entries(dispatch(readCorrections(roomId)))) {
      const item = byRoom[roomId]?.items.find((each) => each.id === Number(id));
      // The edit was saved, but the response was lost.
      if (item?.body.trim() === words.trim()) dispatch(saveCorrection(roomId, id, null));
      if (!chatId || item || busy.includes(Number(id))) continue;
      dispatch(saveCorrection(roomId, id, null));
      dispatch(returnTextToDraft({ chatId, html: markupToEditorHtml(words) }));
      showToast('chat_scheduled_went_out', 'info', { autoClose: 6000 });
    }
  };
