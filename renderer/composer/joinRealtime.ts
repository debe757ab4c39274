import { onRealtime } from '../realtime/featureHooks';
import { rereadEscalationAsync } from './backup/backupActions';
import { dropSentDraft } from './drafts/dropSentDraft';
import { resumeDraftSaves } from './drafts/serverDrafts';
import { handBackEdit } from './edit/handBackEdit';
import { applyPollUpdate, leavePollDialog } from './polls/pollActions';
import { readAwaitedRooms } from './scheduled/awaitedRooms';

onRealtime('chatConfigRead', resumeDraftSaves);
onRealtime('chatConfigRead', readAwaitedRooms);
onRealtime('pollChanged', ({ roomId, serverId, poll }) => applyPollUpdate(roomId, serverId, poll));
onRealtime('escalationChanged', ({ roomId, serverId }) => rereadEscalationAsync(roomId, serverId));
onRealtime('messageRemoved', handBackEdit);
onRealtime('ownMessageArrived', dropSentDraft);
onRealtime('roomLeft', ({ roomId }) => leavePollDialog(roomId));
