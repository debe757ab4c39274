/*
 * Shows one button per reaction that somebody has given, with its icon and the number of people,
 * and a tooltip with their names for each button. Nothing is rendered when reactions are switched
 * off in the configuration or when nobody has reacted.
 */
import { useId } from 'react';
import { useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { AppTooltip } from '../../foundation/controls/AppTooltip';
import type { RootState } from '../../foundation/store/store';
import type { Reaction } from '../../server/chatAdapters/records';
import { areReactionsOn } from '../menu/messageMenuFlags';
import { ReactionIcon } from './ReactionIcon';
import { ReactorNames } from './ReactorNames';
import styles from './reactions.module.css';

interface ReactionChipsProps {
  reactions: readonly Reaction[];
  /** Opens the list of people who have reacted. */
  onReactionClick: (emoji: string) => void;
  testId?: string;
}

export function ReactionChips({ reactions, onReactionClick, testId }: ReactionChipsProps) {
  // The same emoji can appear under many messages, so its key alone would not be a unique HTML ID.
  // The tooltips find their buttons by this prefix plus the key.
  const id = useId();
  const userId = Number(useSelector(selectCurrentUserId));
  const isOn = useSelector(({ auth }: RootState) => areReactionsOn(auth.conf));
  const icons = useSelector((state: RootState) => state.auth.conf.reactionIcons);
  // An entry can remain with no people in it. With 👍 from users 4 and 9 and ❤️ from nobody, only a
  // 👍 chip with the number 2 is shown.
  const given = reactions.filter(({ user_ids }) => user_ids.length > 0);
  if (!isOn || given.length === 0) return null;
  return (
    <div className={styles.chips}>
      {given.map(({ key, user_ids }) => (
        <button
          key={key}
          type="button"
          id={`${id}${key}`}
          className={`${styles.chip} ${user_ids.includes(userId) ? styles.mine : ''}`}
          aria-haspopup="dialog"
          data-testid={testId}
          onClick={() => onReactionClick(key)}
        >
          <ReactionIcon emoji={key} iconUrl={icons?.[key]} decorative={false} />
          {user_ids.length}
        </button>
      ))}
      {given.map(({ key, user_ids }) => (
        <AppTooltip key={key} target={`${id}${key}`} suppressRestoredFocus>
          <ReactorNames userIds={user_ids} />
        </AppTooltip>
      ))}
    </div>
  );
}
