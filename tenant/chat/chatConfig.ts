import { chatAccountPayload } from '../askAi/inChats/chatAccount';
import type { Company } from '../company/Company';

/** Maximum number of people in a group chat. Larger groups need a channel. */
export const GROUP_LIMIT = 20;

const REACTIONS = { '👍': 'Like', '❤️': 'Love', '😂': 'Laugh', '🎉': 'Celebrate', '😮': 'Surprise', '🙏': 'Thanks' };

const chatSettings = {
  file_uploads_enabled: true,
  allow_edit_chat_messages: true,
  group_chats_enabled: true,
  direct_messages_enabled: true,
  read_receipt_requests_enabled: true,
  important_messages_enabled: true,
  typing_indicators: true,
  message_translation_enabled: true,
  note_to_self_enabled: true,
  max_attachment_size_mb: 25,
  max_video_attachment_size_mb: 500,
};

export const pushConfig = (company: Company) => ({
  key: company.push.key,
  // A real server sends the region of its push service here. This server sends its own host name and port instead, and
  // clients then connect to that address.
  cluster: company.host,
  business_id: company.seed.id,
  batch_auth: true,
});

export function chatConfig(company: Company) {
  return {
    pusher: pushConfig(company),
    chat_settings: chatSettings,
    ask_ai_account: chatAccountPayload(company),
    reactions: Object.entries(REACTIONS).map(([emoji, label]) => ({ emoji, label })),
    reactions_accept_any_emoji: true,
    klipy: { enabled: true, api_key: 'stand-in', base_url: `${company.address}/api/v1` },
    can_create_channels: true,
    can_create_synced_channels: true,
    group_member_limit: GROUP_LIMIT,
    member_import_available: true,
    member_copy_available: true,
  };
}
