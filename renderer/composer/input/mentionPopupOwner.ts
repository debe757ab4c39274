/**
 * The input for which the mention popup shows suggestions. All inputs share one popup, which belongs to the last input
 * that had keyboard focus or requested suggestions.
 */
export const mentionPopupOwner: { elementId: string | null } = { elementId: null };

export const MENTION_POPUP_ID = 'mention-suggestions';
