import { onRealtime } from '../../realtime/featureHooks';
import { readReceiptReportActions } from './readReceiptReportActions';
import { unreadImportantMessagesActions } from './unreadImportantMessagesActions';

onRealtime('messageAcknowledged', ({ roomId, serverId }) =>
  readReceiptReportActions.refreshReportForAckAsync({ roomId, messageId: serverId }),
);
onRealtime('messageAcknowledged', ({ roomId, serverId, isBySelf }) =>
  isBySelf ? unreadImportantMessagesActions.removeMessageForAck({ roomId, messageId: serverId }) : undefined,
);
