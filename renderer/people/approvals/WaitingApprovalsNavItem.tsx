import type { Chat } from '../../server/chatAdapters/records';

export function WaitingApprovalsNavItem(_props: { chat: Chat }) {
  return null;
}
