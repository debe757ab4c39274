import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { pusherState } from './pusherState';

type ActionCreators = Record<string, ((...values: unknown[]) => never) | undefined>;

/** Dispatches the realtime action with this name and returns its result. An import of the action would be circular. */
export function dispatchRealtime(action: string, ...values: unknown[]): unknown {
  const dispatch = pusherState.context?.dispatch;
  if (!dispatch) return undefined;
  try {
    const create = (lateBound.getTarnisRealtimeActions() as unknown as ActionCreators)[action];
    return create && dispatch(create(...values));
  } catch (failure) {
    // If the error reached the push library, the event's other handlers would not run.
    log.error(`[tarnisPusher] ${action}`, failure);
    return undefined;
  }
}
