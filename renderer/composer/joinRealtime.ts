import { onRealtime } from '../realtime/featureHooks';
import { rereadEscalationAsync } from './backup/backupActions';
import { applyPollUpdate } from './polls/pollActions';

/** What the extras of messages do about events. */

onRealtime('pollChanged', ({ roomId, serverId, poll }) => applyPollUpdate(roomId, serverId, poll));
onRealtime('escalationChanged', ({ roomId, serverId }) => rereadEscalationAsync(roomId, serverId));
