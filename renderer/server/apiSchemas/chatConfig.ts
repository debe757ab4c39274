import { z } from 'zod';
import {
  nullishNumber,
  nullishText,
  number,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
  optionalText,
  restrictionSchema,
  text,
} from './schemaParts';

/** The user's own chat settings. */
export const chatSettingsSchema = z.looseObject({
  enable_chat_reaction: optionalFlag,
  notification_sound: nullishText,
});

export const pusherConfigSchema = z.looseObject({
  key: optionalText,
  pusher_key: optionalText,
  cluster: optionalText,
  business_id: optionalNumberOrText,
  batch_auth: optionalFlag,
});

/** The tenant's rules for chat. */
export const chatConfigSettingsSchema = z.looseObject({
  file_uploads_enabled: optionalFlag,
  allow_edit_chat_messages: optionalFlag,
  group_chats_enabled: optionalFlag,
  direct_messages_enabled: optionalFlag,
  read_receipt_requests_enabled: optionalFlag,
  typing_indicators: optionalFlag,
  max_attachment_size_mb: optionalNumber,
  max_video_attachment_size_mb: optionalNumber,
});

/** The account under which Ask AI writes in chats. */
const askAiAccountSchema = z.looseObject({
  id: number,
  name: text,
  avatar_url: nullishText,
  avatar_updated_at: nullishNumber,
  description: nullishText,
  history_search: optionalFlag,
});

export const chatConfigSchema = z.looseObject({
  pusher: pusherConfigSchema.optional(),
  chat_settings: chatConfigSettingsSchema.optional(),
  ask_ai_account: askAiAccountSchema.nullish(),
  reactions: z.array(z.looseObject({ emoji: text, label: nullishText })).optional(),
  klipy: z.looseObject({ api_key: nullishText, base_url: nullishText, enabled: optionalFlag }).nullish(),
});
export type ChatConfigPayload = z.infer<typeof chatConfigSchema>;

export const pusherAuthSchema = z.looseObject({
  auth: text,
  /** Only for presence channels: describes the user who joins. */
  channel_data: optionalText,
  /** Only for encrypted channels: the key for their messages. */
  shared_secret: optionalText,
});

/** `auths` and `errors` are keyed by channel name. `errors` contains the channels that the server has refused. */
export const pusherBatchAuthSchema = z.looseObject({
  auths: z.record(text, pusherAuthSchema).optional(),
  errors: z.record(text, restrictionSchema).optional(),
});
