/** Number of recent chats in the menus of the tray and the dock. */
export const RECENT_CHATS = 5;
