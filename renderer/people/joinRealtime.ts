/*
 * Importing this module is enough to connect the approval card and status handlers to realtime
 * events. It exports nothing, and 'othersStale' runs two handlers.
 */
import { onRealtime } from '../realtime/featureHooks';
import { applyCardUpdate } from './approvals/applyCardUpdate';
import { loadOwnStatus, onOwnStatusChanged } from './status/ownStatus';
import { wantKnownStatuses } from './status/userStatuses';

onRealtime('cardChanged', ({ roomId, serverId, card }) => applyCardUpdate(roomId, serverId, card));
onRealtime('ownStatusChanged', onOwnStatusChanged);
onRealtime('othersStale', loadOwnStatus);
onRealtime('othersStale', wantKnownStatuses);
