/*
 * Draws a thumbs-up and a thumbs-down button for an AI answer, as far as the parent offers them,
 * and reports the chosen one. The current vote comes in from outside and decides which button
 * looks pressed.
 */
import { ThumbsDown, ThumbsUp } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import styles from './rowParts.module.css';

type Vote = 'up' | 'down';

interface AnswerVoteProps {
  /**
   * With null, neither button is pressed.
   */
  vote: Vote | null;
  offer: Record<Vote, boolean>;
  /**
   * Also called for the choice that is already pressed, so the parent decides what a second click
   * means.
   */
  onVote: (vote: Vote) => void;
}

const choices = [
  { vote: 'up', icon: ThumbsUp, textKey: 'ask_ai_feedback_helpful', hintKey: 'ask_ai_room_feedback_up_hint' },
  { vote: 'down', icon: ThumbsDown, textKey: 'ask_ai_feedback_unhelpful', hintKey: 'ask_ai_room_feedback_down_hint' },
] as const;

/** Lets the user rate an AI answer. Everyone in the room sees the vote. */
export function AnswerVote({ vote, offer, onVote }: AnswerVoteProps) {
  // The two directions are offered independently, so a single button is possible. With none, the
  // whole group disappears.
  const offered = choices.filter((choice) => offer[choice.vote]);
  if (offered.length === 0) return null;
  return (
    <fieldset className={styles.votes} aria-label={translator.__('ask_ai_room_feedback_label')}>
      {offered.map(({ vote: choice, icon, textKey, hintKey }) => (
        <button
          type="button"
          key={choice}
          className={controls.link}
          aria-pressed={choice === vote}
          title={translator.__(hintKey)}
          onClick={() => onVote(choice)}
        >
          <Icon icon={icon} size={14} fill={choice === vote ? 'currentColor' : 'none'} />
          {translator.__(textKey)}
        </button>
      ))}
    </fieldset>
  );
}
