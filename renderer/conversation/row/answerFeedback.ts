import type { Reaction } from '../../server/chatAdapters/records';

const AI_FEEDBACK_EMOJI = { up: '👍', down: '👎' } as const;

export type Vote = keyof typeof AI_FEEDBACK_EMOJI;

/** The reactions by which a person voted on an answer of the AI, as they are stored. */
type OwnFeedback = Record<Vote, string | null>;

/** Every skin is the same thumb. */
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

/** What a press of a thumb changes: the same one again takes the vote back, the other one replaces it. */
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

/** Which thumbs are shown: a vote already cast can always be taken back. */
export function feedbackOffer({ keys, canAdd, quickReactions, acceptAnyEmoji }: FeedbackTerms): Record<Vote, boolean> {
  const isOffered = (vote: Vote) =>
    keys[vote] !== null ||
    (canAdd && (acceptAnyEmoji || quickReactions.some((emoji) => plainEmoji(emoji) === AI_FEEDBACK_EMOJI[vote])));
  return { up: isOffered('up'), down: isOffered('down') };
}
