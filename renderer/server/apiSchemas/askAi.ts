import { z } from 'zod';
import {
  anyRecord,
  anything,
  flag,
  nullishNumber,
  number,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
  optionalRecord,
  optionalText,
  text,
  textList,
} from './schemaParts';

/**
 * The kinds of writing help that the app knows. If the tenant's settings contain a list, the composer offers only kinds
 * from that list.
 */
export const COMPOSER_ASSIST_MODES = [
  'rewrite',
  'clarify',
  'proofread',
  'format',
  'professional',
  'friendly',
  'shorten',
] as const;
export type ComposerAssistMode = (typeof COMPOSER_ASSIST_MODES)[number];

/** The token and the address for the connection on which the AI's reply arrives. */
export const cableTokenSchema = z.looseObject({
  success: optionalFlag,
  cable_token: text,
  /** Seconds until the token expires. */
  expires_in: optionalNumber,
  websocket: z.looseObject({ url: text, channel: optionalText }),
});

export const askAiConversationRefSchema = z.looseObject({
  id: text,
  status: optionalText,
  message_count: optionalNumber,
});

export const askAiSettingsSchema = z.looseObject({
  success: optionalFlag,
  settings: optionalRecord,
  flags: optionalRecord,
  composer_assist: z.object({ modes: textList, formats: textList, context_scopes: textList }).optional(),
  smart_replies: z.object({ context_scopes: textList }).optional(),
  current_conversation: askAiConversationRefSchema.nullish(),
});
export type AskAiSettingsPayload = z.infer<typeof askAiSettingsSchema>;

/** What a user asked the AI assistant to do in a chat. */
export const chatActionSchema = z.looseObject({
  verb: z.enum(['summarize', 'catch_up', 'draft_reply']),
  room_id: number,
  thread_root_id: nullishNumber,
  in_thread: flag,
  message_id: nullishNumber,
  since_message_id: nullishNumber,
  /** True when the user may post the AI's answer in the room. `posted` is true once they have posted it. */
  postable: flag,
  posted: optionalFlag,
  may_reply: flag,
});

export const askAiMessageSchema = z.looseObject({
  role: text,
  content: text,
  timestamp: optionalNumberOrText,
  metadata: z.looseObject({ chat_action: chatActionSchema.nullish() }).nullish(),
  ai_affordances: anything,
  citations: anything,
});

export const askAiMessagesSchema = z.looseObject({
  success: optionalFlag,
  conversation_id: optionalText,
  messages: z.array(askAiMessageSchema).default([]),
  pagination: optionalRecord,
});

/** The AI's reply arrives later, on the channel that `websocket` names. */
export const askAiSendSchema = z.looseObject({
  success: optionalFlag,
  conversation_id: text,
  status: optionalText,
  websocket: z.looseObject({ channel: text, subscription: anyRecord }).optional(),
});

export const askAiStatusSchema = z.looseObject({
  success: optionalFlag,
  status: optionalText,
});

export const suggestRepliesSchema = z.looseObject({ suggestions: textList.default([]) });

export const composerAssistSchema = z.looseObject({
  success: optionalFlag,
  text,
  outcome: z.enum(['changed', 'unchanged', 'needs_detail']).optional(),
  hint: optionalText,
});

export const askAiSearchSchema = z.looseObject({
  answer: text.nullable(),
  citations: z.array(anyRecord).default([]),
});

export const actionRequestResponseSchema = z.looseObject({
  success: optionalFlag,
  action_request: anyRecord,
});
