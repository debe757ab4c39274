import type { Reaction } from '../../server/chatAdapters/records';

const AI_FEEDBACK_EMOJI = { up: '👍', down: '👎' } as const;

export type Vote = keyof typeof AI_FEEDBACK_EMOJI;

/**
 * The user's own thumbs up or down for an answer of the AI. Includes the skin tone, which is needed to remove the
 * reaction.
 */
type OwnFeedback = Record<Vote, string | null>;

/** Removes the skin tone, because a thumb of any colour counts. */
const plainEmoji = (key: string) => key.replace(/[\u{1f3fb}-\u{1f3ff}\ufe0f]/gu, '');

export function ownFeedbackReactions(
  reactions: readonly Reaction[] | null | undefined,
  personId: number | string | null | undefined,
): OwnFeedback {
  const own = (reactions ?? []).filter(({ user_ids: ids }) => ids.some((id) => String(id) === String(personId)));
  const keyOf = (vote: Vote) => own.find(({ key }) => plainEmoji(key) === AI_FEEDBACK_EMOJI[vote])?.key ?? null;
  return { up: keyOf('up'), down: keyOf('down') };
}

export function feedbackVote({ up, down }: OwnFeedback): Vote | null {
  if (down) return 'down';
  return up ? 'up' : null;
}

/**
 * Returns which reactions to add and remove when the user clicks a thumb. A second click removes the vote, and a click
 * on the other thumb replaces it.
 */
export function feedbackReactionChanges(
  own: OwnFeedback,
  vote: Vote,
): Array<{ emoji: string; action: 'add' | 'remove' }> {
  const given = own[vote];
  if (given) return [{ emoji: given, action: 'remove' }];
  const other = own[vote === 'up' ? 'down' : 'up'];
  return [
    ...(other ? [{ emoji: other, action: 'remove' as const }] : []),
    { emoji: AI_FEEDBACK_EMOJI[vote], action: 'add' },
  ];
}

interface FeedbackTerms {
  keys: OwnFeedback;
  canAdd: boolean;
  quickReactions: readonly string[];
  acceptAnyEmoji: boolean;
}

/** Returns which thumbs are shown. The user can always remove their own vote, even if they can't add reactions. */
export function feedbackOffer({ keys, canAdd, quickReactions, acceptAnyEmoji }: FeedbackTerms): Record<Vote, boolean> {
  const isOffered = (vote: Vote) =>
    keys[vote] !== null ||
    (canAdd && (acceptAnyEmoji || quickReactions.some((emoji) => plainEmoji(emoji) === AI_FEEDBACK_EMOJI[vote])));
  return { up: isOffered('up'), down: isOffered('down') };
}
