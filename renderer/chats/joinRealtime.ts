import { catchUpAfterLoss } from '../conversation/history/catchUpOpenRoom';
import { flushAllReads, resetRoomReadState } from '../conversation/reading/readMarking';
import { deleteMessagesIndexDB, updateChatHistoryIndexDb } from '../foundation/database/historyCacheWriters';
import { toChatId } from '../foundation/utils/chatIds';
import { removeTeamRecord } from '../people/teams/teamDataSlice';
import { onRealtime } from '../realtime/featureHooks';
import { replaceLastMessage } from '../realtime/messages/updateChatRow';
import { setLoadedChatsDirty } from './lifecycle/chatUpdates';
import { openMessageInRoom } from './lifecycle/openMessageInRoom';
import { applyRoomUpdate, ingestRoomById } from './rooms/ingestRoom';
import { readWholeRoomList } from './rooms/loadRoomList';
import { forgetChatOverlays } from './store/chatOverlay';
import { forgetImportantAcks } from './store/importantAcks';

/** What the chats do about events, beside what the realtime layer has changed in their stores. */

onRealtime('roomListStale', readWholeRoomList);
onRealtime('openRoomStale', ({ markRead }) => catchUpAfterLoss(markRead));
onRealtime('othersStale', setLoadedChatsDirty);
onRealtime('othersStale', flushAllReads);

onRealtime('unlistedRoomHeard', ({ roomId }) => ingestRoomById(roomId));
onRealtime('roomRead', ({ room, readStart }) => applyRoomUpdate(room, readStart));
onRealtime('messageWanted', ({ roomId, serverId }) => openMessageInRoom({ roomId, messageId: serverId }));

// What is gone must not come back from the history on this machine.
onRealtime('roomLeft', ({ roomId }) => updateChatHistoryIndexDb(toChatId(roomId, true), []));
onRealtime('roomLeft', ({ roomId }) => removeTeamRecord({ id: roomId }));
onRealtime('messageRemoved', ({ removed }) => (removed ? replaceLastMessage(removed) : undefined));
onRealtime('messageRemoved', ({ removed }) =>
  removed?.chatId
    ? deleteMessagesIndexDB(removed.chatId.slice(1), [removed.id], removed.isGroupChat ? 'groupchat' : 'chat')
    : undefined,
);

onRealtime('signedOut', () => {
  forgetChatOverlays();
  forgetImportantAcks();
  resetRoomReadState();
});
