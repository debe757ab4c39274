/*
 * Connects four realtime events to one reload, which does nothing until requests have been loaded
 * or requested.
 */
import { onRealtime } from '../realtime/featureHooks';
import { refreshHomeAttention } from './loadHomePart';

onRealtime('cardArrived', refreshHomeAttention);
onRealtime('cardChanged', refreshHomeAttention);
onRealtime('appsStale', refreshHomeAttention);
onRealtime('roomHeard', refreshHomeAttention);
