import type { AppThunk } from '../../foundation/store/store';
import type { RealtimeEvents } from '../../realtime/featureHooks';

/** What the conversation does about it. Threads and pins look after their own (`joinRealtime.ts` there). */
export const messageRemovedFromRoom =
  (_event: RealtimeEvents['messageRemoved']): AppThunk =>
  () => {};
