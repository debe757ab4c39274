import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { pusherState } from './pusherState';

type ActionCreators = Record<string, ((...values: unknown[]) => never) | undefined>;

/**
 * Hands an event to the realtime action of that name and gives what dispatching it gave. The actions are looked up now,
 * so that neither side needs the other to load; an event that comes after the sign-out is dropped.
 */
export function dispatchRealtime(action: string, ...values: unknown[]): unknown {
  const dispatch = pusherState.context?.dispatch;
  if (!dispatch) return undefined;
  try {
    const create = (lateBound.getTarnisRealtimeActions() as unknown as ActionCreators)[action];
    return create && dispatch(create(...values));
  } catch (failure) {
    // Thrown into the push library, it would keep the event from the other handlers.
    log.error(`[tarnisPusher] ${action}`, failure);
    return undefined;
  }
}
