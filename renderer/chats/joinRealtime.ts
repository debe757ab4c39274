import { correctQuotes } from '../conversation/changes/correctQuotes';
import { messageRemovedFromRoom } from '../conversation/changes/messageRemovedFromRoom';
import { reloadShownMessage } from '../conversation/changes/reloadMessage';
import { catchUpAfterLoss } from '../conversation/history/catchUpOpenRoom';
import { reloadHistoryAfterLoss } from '../conversation/history/reloadHistory';
import { flushAllReads } from '../conversation/reading/readMarking';
import { resetRoomReadState } from '../conversation/reading/roomReadState';
import { recordChange, recordLostEvents } from '../conversation/store/messageLoadOrder';
import {
  deleteMessagesIndexDB,
  deleteUnloadedMessageIndexDB,
  updateChatHistoryIndexDb,
} from '../foundation/database/historyCacheWriters';
import { atSessionEnd } from '../foundation/session/sessionLife';
import { toChatId } from '../foundation/utils/chatIds';
import { removeTeamRecord } from '../people/teams/teamDataSlice';
import { onRealtime } from '../realtime/featureHooks';
import { replaceLastMessage } from '../realtime/messages/updateChatRow';
import { recheckMention } from '../realtime/rooms/refreshRoom';
import { refreshOpenedRoom } from '../realtime/session/openRoom';
import { numberOrNull } from '../server/chatAdapters/valueRules';
import { setLoadedChatsDirty } from './lifecycle/chatUpdates';
import { openMessageInRoom } from './lifecycle/openMessageInRoom';
import { applyRoomUpdate, ingestRoomById } from './rooms/ingestRoom';
import { loadWholeRoomList, refreshOnReturn } from './rooms/loadRoomList';
import { forgetImportantAcks } from './store/importantAcks';
import './views/joinRealtime';

/** The realtime layer applies events to the store. These handlers do the rest, for example load the chat list again. */

onRealtime('roomListStale', loadWholeRoomList);
// Reloads the chat list when the user becomes active again, because no event reports which chats they have muted or
// pinned on another device.
onRealtime('personBack', refreshOnReturn);
onRealtime('openRoomStale', ({ markRead }) => catchUpAfterLoss(markRead));
onRealtime('roomHeard', ({ roomId }) => reloadHistoryAfterLoss(roomId));
onRealtime('roomHeard', ({ roomId }) => refreshOpenedRoom(roomId));
onRealtime('othersStale', () => recordLostEvents());
onRealtime('othersStale', setLoadedChatsDirty);
onRealtime('othersStale', resetRoomReadState);
onRealtime('signingOut', () => flushAllReads(true));

// A message can change while a response with its old text is on the way. Each change is recorded, so that the old text
// doesn't replace the new one.
const changes = [
  'messageEdited',
  'messagePatched',
  'messageOutdated',
  'messageAcknowledged',
  'cardChanged',
  'pollChanged',
] as const;
for (const change of changes) onRealtime(change, ({ roomId, serverId }) => recordChange(roomId, serverId));
// A new reply changes the number of replies below the first message of its thread.
onRealtime('threadReplied', ({ roomId, message }) => recordChange(roomId, numberOrNull(message.parent_message_id)));

onRealtime('unlistedRoomHeard', ({ roomId }) => ingestRoomById(roomId));
onRealtime('roomReloaded', ({ room, asked }) => applyRoomUpdate(room, asked));
onRealtime('messageWanted', ({ roomId, serverId }) => openMessageInRoom({ roomId, messageId: serverId }));

// Deletes the cached messages of a room that the user has left. At the next start, they would bring its chat back.
onRealtime('roomLeft', ({ roomId, chatId }) => updateChatHistoryIndexDb(chatId ?? toChatId(roomId, true), []));
onRealtime('roomLeft', ({ roomId }) => removeTeamRecord({ id: roomId }));
onRealtime('messageEdited', correctQuotes);
onRealtime('messageOutdated', ({ roomId, serverId }) => reloadShownMessage(roomId, serverId));
onRealtime('messageEdited', ({ roomId, body }) => recheckMention(roomId, body));
onRealtime('messageRemoved', messageRemovedFromRoom);
onRealtime('messageRemoved', ({ removed }) => (removed ? replaceLastMessage(removed) : undefined));
onRealtime('messageRemoved', ({ roomId, serverId, removed }) =>
  removed?.chatId
    ? deleteMessagesIndexDB(removed.chatId.slice(1), [removed.id], removed.isGroupChat ? 'groupchat' : 'chat')
    : deleteUnloadedMessageIndexDB(roomId, serverId),
);

atSessionEnd(forgetImportantAcks);
