/*
 * Connects realtime events to the stored read state, purely as a side effect of being imported.
 * The handlers pass on only the IDs and flags of an event, so the imported functions decide what
 * changes.
 */
import { onRealtime } from '../../realtime/featureHooks';
import { recordPushedMessage } from './canMarkRead';
import { readReceiptReportActions } from './readReceiptReportActions';
import { recountReaders } from './recountReaders';
import { unreadImportantMessagesActions } from './unreadImportantMessagesActions';
import { followUnreadMark, forgetRoomRead, roomIsRead } from './unreadMarks';

onRealtime('messageArrived', ({ chatId }) => recordPushedMessage(chatId));
onRealtime('roomUnread', ({ roomId, isMarked }) => followUnreadMark(roomId, isMarked));
onRealtime('roomMarkedRead', ({ roomId }) => roomIsRead(roomId));
onRealtime('roomLeft', ({ roomId }) => forgetRoomRead(roomId));
onRealtime('roomMembersChanged', ({ roomId }) => recountReaders(roomId));
onRealtime('memberRemoved', ({ roomId }) => recountReaders(roomId));
onRealtime('messageAcknowledged', ({ roomId, serverId }) =>
  readReceiptReportActions.refreshReportForAckAsync({ roomId, messageId: serverId }),
);
// The handler above refreshes the report for everybody's confirmations, but only the user's own
// confirmation removes the message here.
onRealtime('messageAcknowledged', ({ roomId, serverId, isBySelf }) =>
  isBySelf ? unreadImportantMessagesActions.removeMessageForAck({ roomId, messageId: serverId }) : undefined,
);
