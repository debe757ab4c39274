import type { RootState } from '../../foundation/store/store';
import type { PendingSend } from './sendBarSlice';

/** When a message was sent from here, as its copy says. */
export const sentAt = ({ messages }: RootState, { reply, optimisticId }: PendingSend): number =>
  (reply ?? messages.byId.get(optimisticId))?.createdAt ?? Date.now();
