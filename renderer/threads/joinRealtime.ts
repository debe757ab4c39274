import { onRealtime } from '../realtime/featureHooks';
import { applyThreadEdit, reloadOpenThread, threadMessageRemoved, threadReplyArrived } from './threadEvents';
import { threadsActions } from './threadsSlice';

/** What the open thread does about events. */

onRealtime('threadReplied', threadReplyArrived);
onRealtime('messageEdited', ({ serverId, body, mentionChannels }) => applyThreadEdit(serverId, body, mentionChannels));
onRealtime('messagePatched', ({ serverId, patch }) => threadsActions.messagePatched({ serverId, patch }));
onRealtime('messageRemoved', threadMessageRemoved);
onRealtime('threadsStale', reloadOpenThread);
