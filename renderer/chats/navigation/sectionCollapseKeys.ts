/** Local storage keys that save whether a section of the chat list is collapsed. */
export const sectionCollapseKeys = {
  'pinned-chats': 'isPinnedChatCollapsed',
  'channel-chats': 'isChannelsChatCollapsed',
  'active-chats': 'isActiveChatCollapsed',
} as const;

export type SectionKey = keyof typeof sectionCollapseKeys;
export type CollapseKey = (typeof sectionCollapseKeys)[SectionKey];

export const isStoredCollapsed = (key: CollapseKey): boolean => localStorage.getItem(key) === 'true';
