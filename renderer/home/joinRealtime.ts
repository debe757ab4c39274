import { onRealtime } from '../realtime/featureHooks';
import { refreshHomeAttention } from './loadHomePart';

onRealtime('cardArrived', refreshHomeAttention);
onRealtime('cardChanged', refreshHomeAttention);
onRealtime('othersStale', refreshHomeAttention);
onRealtime('roomHeard', refreshHomeAttention);
