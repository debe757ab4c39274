import { sendMessage } from '../chat/changeMessages';
import { replyFields } from '../chat/makeMessage';
import { capabilities } from '../chat/roomPayload';
import { findMessage } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Membership, Room } from '../company/records';
import { refuse } from '../http/refuse';
import { assistanceOf } from './assistance';

/** Metadata of an answer that was requested in a chat. */
interface ChatAction {
  verb: string;
  room_id: number;
  thread_root_id?: number | null;
  in_thread?: boolean;
  posted?: boolean;
}

function findAnswer(company: Company, room: Room, { person }: Membership, turnId: string) {
  const conversations = [...assistanceOf(company, person).conversations.values()];
  const turn = conversations.flatMap(({ turns }) => turns).find(({ id }) => id === turnId);
  const action = turn?.metadata.chat_action as ChatAction | undefined;
  return turn && action?.room_id === room.id && action.verb !== 'draft_reply'
    ? { turn, action }
    : refuse(404, 'answer_not_found', 'This answer can’t be posted here.');
}

/**
 * Posts the assistant's answer in the chat that the question was about. Does nothing if the answer was already posted.
 */
export function postAnswer(company: Company, room: Room, membership: Membership, turnId: string): void {
  const { person } = membership;
  const { turn, action } = findAnswer(company, room, membership, turnId);
  if (action.posted) return;
  const may = capabilities(room, membership);
  if (!(action.in_thread ? may.can_reply_in_thread : may.can_send_im))
    refuse(403, 'im_not_allowed', 'You can’t send messages here.');
  const parent = action.in_thread ? findMessage(room, String(action.thread_root_id)) : null;
  // Source marks such as [1] have no meaning in a chat message.
  const text = turn.text.replace(/\s*\[\d+\](?!\()/g, '');
  sendMessage(company, room, person, { text, ...replyFields(parent) });
  turn.metadata = { ...turn.metadata, chat_action: { ...action, posted: true } };
}
