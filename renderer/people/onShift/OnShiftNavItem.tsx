import type { Chat } from '../../server/chatAdapters/records';

export function OnShiftNavItem(_props: { chat: Chat }) {
  return null;
}
