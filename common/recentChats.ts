/** Number of recent chats in the dock menu. */
export const RECENT_CHATS = 5;
