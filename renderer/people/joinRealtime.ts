import { onRealtime } from '../realtime/featureHooks';
import { loadOwnStatus, onOwnStatusChanged } from './status/ownStatus';

onRealtime('ownStatusChanged', onOwnStatusChanged);
onRealtime('othersStale', loadOwnStatus);
