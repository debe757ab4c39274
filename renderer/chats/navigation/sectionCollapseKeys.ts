/** The sections of the chat list that are always there, and where each keeps whether the person has folded it. */
export const sectionCollapseKeys = {
  'pinned-chats': 'isPinnedChatCollapsed',
  'channel-chats': 'isChannelsChatCollapsed',
  'active-chats': 'isActiveChatCollapsed',
} as const;

export type SectionKey = keyof typeof sectionCollapseKeys;
export type CollapseKey = (typeof sectionCollapseKeys)[SectionKey];

export const isStoredCollapsed = (key: CollapseKey): boolean => localStorage.getItem(key) === 'true';
