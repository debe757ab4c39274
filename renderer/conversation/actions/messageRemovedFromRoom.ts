import type { AppThunk } from '../../foundation/store/store';
import type { RealtimeEvents } from '../../realtime/featureHooks';

export const messageRemovedFromRoom =
  (_event: RealtimeEvents['messageRemoved']): AppThunk =>
  () => {};
