import { onRealtime } from '../realtime/featureHooks';
import { refreshHomeAttention } from './loadHomePart';

onRealtime('cardChanged', refreshHomeAttention);
onRealtime('othersStale', refreshHomeAttention);
