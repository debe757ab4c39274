/*
 * Shuts down the realtime features when the user signs out. The session ID is read first, the
 * session ends before the remaining subscriptions and timers are stopped, and the realtime slice
 * is reset last. Steps that go through `attempt` are started in order but not awaited, so the
 * thunk returns before their promises settle.
 */
import { log } from '../../foundation/log/log';
import { clearMentionChannels } from '../../foundation/messageText/channelMentions';
import { endSession } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { clearBadge } from '../../notifications/unreadBadge';
import { describeFailure } from '../../server/chatAdapters/failures';
import { chatService } from '../../server/chatService/chatService';
import { announce } from '../featureHooks';
import { stopIdleWatcher } from '../presence/idleWatcher';
import { stopPresenceHeartbeat } from '../presence/presenceHeartbeat';
import { stopPresenceSubscriptions } from '../presence/presenceSubscriptions';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { tarnisRealtimeSliceActions } from '../state/tarnisRealtimeSlice';
import { stopTypingSweep } from '../state/typingSweep';
import { forgetReadReceiptSeed } from './openRoom';
import { stopOutageWatch } from './watchOutages';

/** Runs one step of the sign-out. If the step fails, the other steps must still run. */
async function attempt(tag: string, step: () => unknown): Promise<void> {
  // The step is called at once and runs up to its own first `await`, so the steps keep their
  // order. Both a thrown error and a rejected promise end in the `catch`.
  try {
    await step();
  } catch (failure) {
    log.error(`[tarnisRealtime teardown${tag && ` ${tag}`}] ${describeFailure(failure)}`);
  }
}

/**
 * The first step of a sign-out. Ends the user's push connection and timers, and makes sure that later responses are
 * ignored.
 */
export const teardown = (): AppThunk => (dispatch, getState) => {
  const { sessionId } = getState().auth;
  // Without a session ID, the `&&` stops here and no request is sent.
  attempt('presenceOffline', () => sessionId && chatService.presenceOffline(sessionId));
  dispatch(announce('signingOut'));
  endSession();
  stopOutageWatch();
  attempt('stopPresenceSubscriptions', () => dispatch(stopPresenceSubscriptions()));
  attempt('stopTypingSweep', stopTypingSweep);
  attempt('stopIdleWatcher', () => dispatch(stopIdleWatcher()));
  forgetReadReceiptSeed();
  clearMentionChannels();
  attempt('stopPresenceHeartbeat', () => dispatch(stopPresenceHeartbeat()));
  attempt('', tarnisPusher.disconnect);
  attempt('clearBadge', () => dispatch(clearBadge()));
  // Comes last so that it overwrites whatever the steps above have already written to this slice.
  dispatch(tarnisRealtimeSliceActions.reset());
};
