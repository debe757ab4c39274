/*
 * Connects realtime events to the composer's handlers as a side effect of loading; it exports
 * nothing, so importing it is what registers them.
 */
import { onRealtime } from '../realtime/featureHooks';
import { rereadEscalationAsync } from './backup/backupActions';
import { dropSentDraft } from './drafts/dropSentDraft';
import { resumeDraftSaves } from './drafts/serverDrafts';
import { returnEditToComposer } from './edit/returnEditToComposer';
import { applyPollUpdate, leavePollDialog } from './polls/pollActions';
import { checkPendingScheduled } from './scheduled/checkPendingScheduled';

// keepUnsent also dispatches resumeDraftSaves after restoring unsent messages, so it can run more
// than once in a session.
onRealtime('chatConfigLoaded', resumeDraftSaves);
onRealtime('chatConfigLoaded', checkPendingScheduled);
onRealtime('pollChanged', ({ roomId, serverId, poll }) => applyPollUpdate(roomId, serverId, poll));
onRealtime('escalationChanged', ({ roomId, serverId }) => rereadEscalationAsync(roomId, serverId));
onRealtime('messageRemoved', returnEditToComposer);
onRealtime('ownMessageArrived', dropSentDraft);
onRealtime('roomLeft', ({ roomId }) => leavePollDialog(roomId));
