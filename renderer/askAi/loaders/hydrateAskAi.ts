import { selectSessionId } from '../../auth/authSelectors';
import { selectBootstrapAppConfig } from '../../bootstrap/bootstrapSelectors';
import { log } from '../../foundation/log/log';
import { pauseInSession, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { onRealtime } from '../../realtime/featureHooks';
import type { AskAiSettingsPayload } from '../../server/apiSchemas/askAi';
import { describeFailure } from '../../server/chatAdapters/failures';
import { eachOf, filledTextOrNull, isPayload, payloadOrEmpty } from '../../server/chatAdapters/valueRules';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import { persistAskAiDrafts } from '../composer/persistAskAiDrafts';
import { catchUpAfterOutage } from '../panel/catchUpAfterOutage';
import { toAskAiLinks } from '../records/toAskAiThread';
import { getAskAiSettings, parseAskAiSettings } from '../service/conversations';
import { askAiActions } from '../state/askAiSlice';
import { isInNewChat } from '../state/askAiState';
import type { AskAiLoadedSettings } from '../state/reducers/settings';
import { loadAskAiHistoryAsync } from './loadAskAiHistoryAsync';
import { whileTranscriptUnchanged } from './whileTranscriptUnchanged';

const RETRY_WAITS_MS = [2000, 8000, 20_000];

const textsOf = (list: unknown) => eachOf(list, filledTextOrNull);
/** The settings when the company has disabled the assistant for this user. */
const nothingOffered: AskAiLoadedSettings = {
  available: false,
  composerAssistEnabled: false,
  summariesEnabled: false,
  unreadDigestEnabled: false,
  retrievalEnabled: false,
  smartRepliesEnabled: false,
};

/**
 * Reads the assistant's settings. The response may have an unexpected structure, so invalid values count as missing.
 */
function readSettings(response: AskAiSettingsPayload): AskAiLoadedSettings {
  const settings = payloadOrEmpty(response.settings);
  const flags = payloadOrEmpty(response.flags);
  const { composer_assist: assist, smart_replies: replies } = response;
  const isOn = (name: string) => flags[name] === true || settings[name] === true;
  const choice = (name: string, usual = false) => {
    const value = settings[name];
    return typeof value === 'boolean' ? value : usual;
  };
  return {
    available: choice(settings.ask_ai_enabled == null ? 'enabled' : 'ask_ai_enabled', true),
    composerAssistEnabled: isOn('ask_ai_composer_assist_enabled'),
    summariesEnabled: isOn('ask_ai_summaries_enabled'),
    unreadDigestEnabled: isOn('ask_ai_unread_digest_enabled'),
    retrievalEnabled: isOn('ask_ai_retrieval_enabled'),
    chatAgentEnabled: isOn('ask_ai_chat_agent_enabled'),
    smartRepliesEnabled: isOn('ask_ai_smart_replies_enabled'),
    voiceEnabled: choice('voice_mode_enabled'),
    clearEnabled: choice('clear_conversation_enabled', true),
    savedAnswersEnabled: choice('saved_answers_enabled'),
    saveAnswersEnabled: choice('save_answers_enabled'),
    escalationEnabled: choice('create_support_ticket_enabled'),
    // If the server doesn't send all three lists (modes, formats and scopes), none of them is used. The writing help
    // then offers its default modes.
    ...(isPayload(assist) &&
      [assist.modes, assist.formats, assist.context_scopes].every(Array.isArray) && {
        composerCapabilities: {
          modes: textsOf(assist.modes),
          formats: textsOf(assist.formats),
          context_scopes: textsOf(assist.context_scopes),
        },
      }),
    ...(isPayload(replies) && { replyContextScopes: textsOf(replies.context_scopes) }),
    links: toAskAiLinks(response.links),
  };
}

/**
 * Returns the assistant's settings. The first time, they are taken from the data that was loaded at the app's start.
 * After that, they are requested from the server.
 */
const askForSettings = (): AppThunk<Promise<AskAiSettingsPayload | undefined>> => async (_dispatch, getState) => {
  const section = getState().askAi.hydrated ? undefined : selectBootstrapAppConfig('ask_ai')(getState());
  return parseAskAiSettings(section) ?? getAskAiSettings(selectSessionId(getState()));
};

type Attempt = 'resolved' | 'abort' | 'retry' | { waitMs: number };

/** Checks whether the assistant is available and what it offers, and opens the user's last conversation. */
export const resolveAskAiAvailability = (): AppThunk<Promise<Attempt>> => async (dispatch, getState) => {
  if (!selectSessionId(getState())) return 'abort';
  const stillSignedIn = whileSignedIn(getState);
  const isUntouched = whileTranscriptUnchanged(getState);
  if (selectBootstrapAppConfig('ask_ai')(getState()) === null) {
    dispatch(askAiActions.askAiSettingsLoaded(nothingOffered));
    return 'resolved';
  }
  let response: AskAiSettingsPayload | undefined;
  try {
    response = await dispatch(askForSettings());
  } catch (failure) {
    log.warn('[askAi/thunks]', 'availability unresolved', describeFailure(failure));
    const waitMs = retryAfterMsOf(failure);
    return waitMs === null ? 'retry' : { waitMs };
  }
  if (!stillSignedIn()) return 'abort';
  if (!response) return 'retry';
  const isUndecided = isUntouched() && !isInNewChat(getState().askAi);
  const leftIn = isUndecided ? filledTextOrNull(response.current_conversation?.id) : null;
  // If a conversation is already shown, it stays until the messages of the user's last conversation have loaded.
  const isFirst = getState().askAi.conversationId === null;
  dispatch(askAiActions.askAiSettingsLoaded({ ...readSettings(response), ...(isFirst && { conversationId: leftIn }) }));
  if (leftIn) await dispatch(loadAskAiHistoryAsync(leftIn));
  return 'resolved';
};

/** Loads the shown conversation again, because the user may have continued it on another device. */
const readShownConversation = (): AppThunk => (dispatch, getState) => {
  const { conversationId, status, transcriptStatus } = getState().askAi;
  if (conversationId && status === 'idle' && transcriptStatus === 'loaded')
    void dispatch(loadAskAiHistoryAsync(conversationId));
};
onRealtime('personBack', readShownConversation);

/** Loads the assistant's settings, the user's drafts and their last conversation. Gives up after a few retries. */
export const hydrateAskAi = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  void dispatch(persistAskAiDrafts());
  for (const wait of [...RETRY_WAITS_MS, null]) {
    const attempt = await dispatch(resolveAskAiAvailability());
    // If the app was started during an outage, the user may have opened the assistant before the server was back.
    if (attempt === 'resolved' && getState().askAi.threadsStatus === 'error') dispatch(catchUpAfterOutage());
    if (attempt === 'resolved' || attempt === 'abort' || wait === null) return;
    await pauseInSession(attempt === 'retry' ? wait : Math.max(wait, attempt.waitMs));
    if (getState().askAi.hydrated) return;
  }
};
