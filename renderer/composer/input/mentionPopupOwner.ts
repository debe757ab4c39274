/** The input that the page's one mention popup serves: the last that had the focus, or asked for people. */
export const mentionPopupOwner: { elementId: string | null } = { elementId: null };

export const MENTION_POPUP_ID = 'mention-suggestions';
