/**
 * There is only one mention popup. This is the input that it belongs to: the last one that had keyboard focus or
 * requested suggestions.
 */
export const mentionPopupOwner: { elementId: string | null } = { elementId: null };

export const MENTION_POPUP_ID = 'mention-suggestions';
