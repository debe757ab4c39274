/*
 * Connects realtime events to the thread's handlers. The registrations run when the module is
 * imported, so importing it is enough.
 */
import { withPending } from '../conversation/store/pendingChanges';
import { onRealtime } from '../realtime/featureHooks';
import {
  applyThreadEdit,
  lookAtOpenThread,
  reloadOpenThread,
  reloadThreadAfterLoss,
  threadMessageRemoved,
  threadReplyArrived,
} from './threadEvents';
import { threadsActions } from './threadsSlice';

onRealtime('threadReplied', threadReplyArrived);
onRealtime('messageEdited', applyThreadEdit);
// `withPending` combines the patch with local changes still pending for this message before it
// reaches the store.
onRealtime('messagePatched', ({ roomId, serverId, patch }) =>
  threadsActions.messagePatched({ serverId, patch: withPending(roomId, serverId, patch) }),
);
onRealtime('messageRemoved', threadMessageRemoved);
onRealtime('threadsStale', reloadOpenThread);
onRealtime('personBack', lookAtOpenThread);
onRealtime('roomHeard', ({ roomId }) => reloadThreadAfterLoss(roomId));
