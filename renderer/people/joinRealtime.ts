import { onRealtime } from '../realtime/featureHooks';
import { loadOwnStatus, onOwnStatusChanged } from './status/ownStatus';
import { wantKnownStatuses } from './status/userStatuses';

onRealtime('ownStatusChanged', onOwnStatusChanged);
onRealtime('othersStale', loadOwnStatus);
onRealtime('othersStale', wantKnownStatuses);
