/*
 * Brings up the realtime layer for the signed-in user: it obtains the chat configuration, stores
 * it, opens the push connection and subscribes the user's channels. The configuration comes from
 * the app's first request if that contained it, and otherwise from a separate request that is
 * repeated after growing numbers of failures are passed to the wait calculation. A user without
 * chat gets the connection alone. The session may end during any wait, so the sign-in is checked
 * again after the library and the configuration have loaded.
 */
import { toAskAiAgentPerson } from '../../askAi/chat/toAskAiAgentPerson';
import { selectBootstrapAppConfig } from '../../bootstrap/bootstrapSelectors';
import { log } from '../../foundation/log/log';
import { startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { type ChatConfigPayload, chatConfigSchema } from '../../server/apiSchemas/chatConfig';
import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { validate } from '../../server/chatService/serviceAnswers';
import { startIdleWatcher } from '../presence/idleWatcher';
import { startPresenceHeartbeat } from '../presence/presenceHeartbeat';
import { updatePeopleData } from '../presence/updatePeopleData';
import { loadPushLibrary } from '../pusher/PushClient';
import { reconnectWaitMs, retryAllSubscriptions, scheduleResync } from '../pusher/pusherRetries';
import { tarnisPusher } from '../pusher/tarnisPusher';
import { applyChatConfig } from './chatConfig';
import { installUnloadPresenceOffline } from './unloadPresence';
import { watchOutages } from './watchOutages';

type Id = string | number;

const TAG = '[tarnisRealtime bootstrap]';
const RETRY = 'bootstrap';
const PRESENCE_ONLINE_ID = 3;

/**
 * Anything can be thrown, so a value without a message is logged as it is.
 */
const messageOf = (failure: unknown) => (failure as Error)?.message ?? failure;

/**
 * Returns the chat configuration that the app's first request has already loaded. Null when the user has no chat,
 * undefined when the configuration must be requested separately.
 */
function givenConfig(state: RootState): ChatConfigPayload | null | undefined {
  const section = selectBootstrapAppConfig('chat')(state);
  // An empty section is returned unchanged, because the caller treats null and undefined
  // differently: null ends in a connection without chat, undefined leads to a request.
  return section ? validate('the chat section', chatConfigSchema, section) : (section as null | undefined);
}

/**
 * Reads the push settings under several alternative names. `||` also skips empty values, so an
 * empty `business_id` falls through to the next name. If the server gives no ID, the stored
 * `CommunityId` is used: with `CommunityId` 4 the result is business ID 4 and source `fallback`.
 * The source is used only for logging.
 */
function pushSettingsOf(config: Payload, state: RootState) {
  const pusher = isPayload(config.pusher) ? config.pusher : {};
  const givenId = pusher.business_id || pusher.businessId || pusher.community_id;
  const businessId = (givenId || state.auth.conf.CommunityId || null) as Id | null;
  return {
    key: (pusher.key || pusher.pusher_key) as string | undefined,
    cluster: (pusher.cluster || pusher.pusher_cluster) as string | undefined,
    batchAuth: pusher.batch_auth === true,
    businessId,
    source: givenId ? 'server' : businessId ? 'fallback' : 'none',
  };
}

const addAskAi =
  ({ ask_ai_account: account }: ChatConfigPayload): AppThunk =>
  (dispatch) => {
    if (!account?.id) return;
    // A failure here is only logged, because the caller still has to connect to the push service
    // afterwards.
    try {
      dispatch(addUpdatePeopleData(toAskAiAgentPerson(account)));
    } catch (failure) {
      log.error(`${TAG} ask-ai people hydrate failed:`, failure);
    }
  };

/** Connects to the push service, also for users without chat, because other features need the connection too. */
const connect =
  (config: Payload, hasChat: boolean): AppThunk =>
  (dispatch, getState) => {
    const { sessionId, currentUserId: user } = getState().auth;
    const { key, cluster, batchAuth, businessId, source } = pushSettingsOf(config, getState());
    log.info(`${TAG} businessId source=${source}`);
    if (!key) {
      log.error(`${TAG} chatConfig missing pusher key`);
      return;
    }
    log.info(`${TAG} init pusher (cluster=${cluster}, businessId=${businessId})`);
    const currentUserId = user || null;
    // Must run before the subscriptions below. It also runs when an ID is missing, so such a user
    // still gets the connection, but no channels.
    tarnisPusher.init({ key, cluster, sessionId, currentUserId, currentBusinessId: businessId, dispatch, batchAuth });
    if (!currentUserId || !businessId) {
      const ids = `currentUserId=${currentUserId} businessId=${businessId}`;
      log.error(`${TAG} cannot subscribeInbox: ${ids} (server source=${source})`);
      return;
    }
    // Everything below belongs to chat: the channels, the online status, and the watchers that
    // keep the presence up to date.
    if (!hasChat) {
      log.info(`${TAG} done (socket only)`);
      return;
    }
    tarnisPusher.subscribeInbox(currentUserId, businessId);
    tarnisPusher.subscribeBusinessSettings(businessId);
    dispatch(updatePeopleData({ id: currentUserId, presence_id: PRESENCE_ONLINE_ID }));
    dispatch(startIdleWatcher());
    dispatch(startPresenceHeartbeat());
    dispatch(installUnloadPresenceOffline());
  };

/** Starts the realtime layer after the sign-in. A second call applies a new configuration. */
export const bootstrap =
  (failures = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Cancels a waiting retry, so that a call from elsewhere, such as the end of an outage,
    // doesn't lead to a second start later.
    stopSessionTimer(RETRY);
    const { sessionId, currentUserId } = getState().auth;
    if (!sessionId) {
      log.info(`${TAG} skipped — no sessionId`);
      return;
    }
    log.info(`${TAG} starting (currentUserId=${currentUserId})`);
    // Registered before the first wait, so that an outage is also noticed while the configuration
    // is loading. If there is no connection when the outage ends, everything starts anew;
    // otherwise the subscriptions are retried and a resync is scheduled.
    watchOutages(() => {
      if (tarnisPusher.getConnectionState() === 'disconnected') dispatch(bootstrap());
      else {
        retryAllSubscriptions();
        scheduleResync();
      }
    });

    // Created before the first `await`, so that it refers to the session that started this call.
    const stillSignedIn = whileSignedIn(getState);
    await loadPushLibrary();
    if (!stillSignedIn()) return;
    let config = givenConfig(getState());
    if (config === null) {
      log.info(`${TAG} no Chat for this person — socket only, no chat inbox`);
      dispatch(connect(getState().desktopBootstrap.realtime ?? {}, false));
      return;
    }
    if (!config) {
      try {
        config = await chatService.chatConfig(sessionId);
        if (!config) throw new Error('no answer');
      } catch (failure) {
        log.error(`${TAG} chatConfig failed: ${messageOf(failure)}`);
        // The count grows by one with each failed attempt: the first failure asks for the wait of
        // attempt 1, the next for that of attempt 2. A call from elsewhere starts again at 0.
        const wait = reconnectWaitMs(failures + 1);
        if (stillSignedIn()) startSessionTimer(RETRY, wait, () => dispatch(bootstrap(failures + 1)));
        return;
      }
      if (!stillSignedIn()) return;
    }
    // The settings and the AI account are stored before the connection is set up, so on a first
    // start the events find them in place.
    dispatch(applyChatConfig(config));
    dispatch(addAskAi(config));
    dispatch(connect(config, true));
  };
