import { onRealtime } from '../../realtime/featureHooks';
import { followUnreadMark, releaseUnreadMark } from './readMarking';
import { readReceiptReportActions } from './readReceiptReportActions';
import { unreadImportantMessagesActions } from './unreadImportantMessagesActions';

onRealtime('roomUnread', ({ roomId, isMarked }) => followUnreadMark(roomId, isMarked));
onRealtime('roomCleared', ({ roomId }) => releaseUnreadMark(roomId));
onRealtime('messageAcknowledged', ({ roomId, serverId }) =>
  readReceiptReportActions.refreshReportForAckAsync({ roomId, messageId: serverId }),
);
onRealtime('messageAcknowledged', ({ roomId, serverId, isBySelf }) =>
  isBySelf ? unreadImportantMessagesActions.removeMessageForAck({ roomId, messageId: serverId }) : undefined,
);
