/*
 * Translates the server's chat configuration into the app's `Conf` fields and stores them. At the
 * start the whole configuration is applied; later refreshes take over the tenant's settings and
 * the emoji flag. When a settings event carries the new values, they are stored at once and a full
 * reload follows after a random delay; without values the reload starts immediately. The store is
 * updated before `chatConfigLoaded` is announced, so listeners that read the store see the new
 * values.
 */
import { configSuccess } from '../../auth/authCreators';
import type { Conf } from '../../foundation/config/Conf';
import { log } from '../../foundation/log/log';
import { startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { ChatConfigPayload } from '../../server/apiSchemas/chatConfig';
import { toAttachmentRules } from '../../server/chatAdapters/attachmentRules';
import { filledTextOrNull, isPayload, type Payload, textOrEmpty } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isMissingOrForbidden } from '../../server/isMissingOrForbidden';
import { requireResponse } from '../../server/requireResponse';
import { announce } from '../featureHooks';

/**
 * Milliseconds within which each client loads the chat configuration again after a change. The exact time is random, so
 * that the server doesn't get all requests at once.
 */
const REREAD_WITHIN_MS = 30_000;

/**
 * Rejects strings such as `'5'`, zero, negative numbers, NaN and Infinity. The limit is then left
 * out of the result instead of being set to a wrong value.
 */
const isLimit = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value) && value > 0;

/**
 * Converts the tenant's chat settings. With `restoreDmDefault`, direct messages are allowed again if the settings no
 * longer forbid them.
 */
export function chatSettingsToConf(
  settings: Payload | null | undefined,
  { restoreDmDefault = false } = {},
): Partial<Conf> {
  const given = settings ?? {};
  // A missing or null setting counts as allowed. Only a value that is really given, such as false,
  // replaces this default.
  const allowed = (name: string) => (given[name] ?? true) as boolean;
  const { max_attachment_size_mb: maxFile, max_video_attachment_size_mb: maxVideo } = given;
  // The last two flags have opposite defaults: translation is on unless the value is exactly
  // false, while the note to self is off unless it is exactly true.
  const conf: Partial<Conf> = {
    AllowFileUploads: allowed('file_uploads_enabled'),
    AllowEditChatMessages: allowed('allow_edit_chat_messages'),
    GroupChatsEnabled: allowed('group_chats_enabled'),
    DirectMessagesEnabled: allowed('direct_messages_enabled'),
    ReadReceiptRequestsEnabled: allowed('read_receipt_requests_enabled'),
    ImportantMessagesEnabled: allowed('important_messages_enabled'),
    TypingIndicatorEnabled: allowed('typing_indicators'),
    MessageTranslationEnabled: given.message_translation_enabled !== false,
    NoteToSelfEnabled: given.note_to_self_enabled === true,
  };
  // There are three outcomes: false forbids private chats, null removes an earlier ban, and
  // leaving the field out makes no statement about it.
  if (given.direct_messages_enabled === false) conf.AllowPrivateChats = false;
  else if (restoreDmDefault) conf.AllowPrivateChats = null;
  if (isLimit(maxFile)) conf.MaxAttachmentSizeMb = maxFile;
  if (isLimit(maxVideo)) conf.MaxVideoAttachmentSizeMb = maxVideo;
  return conf;
}

/**
 * Builds the list of reactions and a map from emoji to icon. Entries without an emoji are dropped,
 * and a missing label is replaced by the emoji: `[{ emoji: '🥾' }, { emoji: '' }]` gives one
 * reaction with the label 🥾.
 */
function reactionFields({ reactions, reaction_icons: icons }: Payload): Partial<Conf> {
  const reactionsConfig = (Array.isArray(reactions) ? reactions : []).flatMap((entry: Payload) => {
    const key = filledTextOrNull(entry?.emoji);
    const icon = filledTextOrNull(entry?.icon_url);
    return key ? [{ key, label: textOrEmpty(entry.label) || key, ...(icon && { icon_url: icon }) }] : [];
  });
  const reactionIcons: Record<string, string> = {};
  for (const { key, icon_url: icon } of reactionsConfig) if (icon) reactionIcons[key] = icon;
  // Runs after the loop over the list, so an icon given here wins over the `icon_url` of the same
  // emoji.
  for (const [key, icon] of Object.entries(isPayload(icons) ? icons : {})) {
    if (filledTextOrNull(icon)) reactionIcons[key] = icon as string;
  }
  // Empty results are left out completely, so the caller doesn't store an empty list or map.
  return {
    ...(reactionsConfig.length > 0 && { reactionsConfig }),
    ...(Object.keys(reactionIcons).length > 0 && { reactionIcons }),
  };
}

const acceptsAnyEmoji = (config: Payload) => config.reactions_accept_any_emoji === true;

export const applyChatConfig =
  (config: ChatConfigPayload): AppThunk =>
  (dispatch) => {
    const conf: Partial<Conf> = {
      ...chatSettingsToConf(config.chat_settings),
      ...reactionFields(config),
      AskAiChatAccount: config.ask_ai_account ?? null,
      KlipyConfig: (config.klipy ?? null) as Conf['KlipyConfig'],
      AttachmentRules: toAttachmentRules(config.attachment_rules),
      ReactionsAcceptAnyEmoji: acceptsAnyEmoji(config),
    };
    dispatch(configSuccess(conf));
    dispatch(announce('chatConfigLoaded', config));
  };

/** Loads the chat configuration again. Resolves to false if the request has failed and must be repeated later. */
export const refreshChatConfig = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { sessionId } = getState().auth;
  if (!sessionId) return true;
  const stillSignedIn = whileSignedIn(getState);
  try {
    const config = requireResponse(await chatService.chatConfig(sessionId));
    // The answer belongs to a session that has ended. It is dropped, and true tells the caller
    // that nothing has to be repeated.
    if (!stillSignedIn()) return true;
    const settings = chatSettingsToConf(config.chat_settings, { restoreDmDefault: true });
    dispatch(configSuccess({ ...settings, ReactionsAcceptAnyEmoji: acceptsAnyEmoji(config) }));
    dispatch(announce('chatConfigLoaded', config));
    return true;
  } catch (failure) {
    log.error(`[tarnisRealtime refreshChatConfig] ${(failure as Error)?.message ?? failure}`);
    // A missing or forbidden configuration counts as done, because asking again would bring the
    // same answer. Other failures give false.
    return isMissingOrForbidden(failure);
  }
};

export const chatSettingsUpdated =
  ({ chat_settings: settings }: Payload = {}): AppThunk =>
  (dispatch, getState) => {
    if (isPayload(settings)) {
      dispatch(configSuccess(chatSettingsToConf(settings, { restoreDmDefault: true })));
      const isSignedIn = whileSignedIn(getState)();
      // Gives a whole number from 0 to 29,999; a random value of 0.5 means 15 seconds. Several
      // changes share the timer name `chatConfig`, so they end in a single request.
      const wait = Math.floor(Math.random() * REREAD_WITHIN_MS);
      if (isSignedIn) startSessionTimer('chatConfig', wait, () => dispatch(refreshChatConfig()));
    } else {
      dispatch(refreshChatConfig());
    }
    dispatch(announce('roomListStale'));
  };
