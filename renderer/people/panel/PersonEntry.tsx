/*
 * Draws one person of the directory as a button that opens their chat. The parent passes just the
 * ID and a few flags, and the row reads the person from the store itself. Together with `memo`,
 * this means that a change to one person doesn't redraw the other rows.
 */
import { memo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { lateBound } from '../../foundation/lateBound';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { UserRow } from '../rows/UserRow';
import { UserStatusIndicator } from '../UserStatusIndicator';
import styles from './PeoplePanel.module.css';

interface PersonEntryProps {
  id: number;
  isSearching: boolean;
  isConnected: boolean;
  /** True for the only row that Tab can reach. Arrow keys move to the others. */
  isTabStop: boolean;
}

/** A row of the directory. A click opens the chat with the person. */
export const PersonEntry = memo(function PersonEntry(props: PersonEntryProps) {
  const { id, isSearching, isConnected, isTabStop } = props;
  const dispatch = useDispatch<AppDispatch>();
  const person = useSelector((state: RootState) => state.peopleData.peopleById.get(id));
  // The ID is converted to a number, because a strict comparison with a string would never match.
  const isSelf = useSelector((state: RootState) => Number(state.auth.currentUserId) === id);
  const isOpen = useSelector(
    ({ chats, navigation }: RootState) => chats.byId.get(navigation.selectedChatId)?.userId === id,
  );
  // Compares names only during a search, since each row goes through the whole list. If two people
  // are called "Ann Lee", both rows show their email address. The selector returns a boolean, so
  // the row is redrawn only when the answer changes.
  const hasNamesake = useSelector(
    ({ peopleData: { peopleById, peopleIds } }: RootState) =>
      isSearching && peopleIds.some((other) => other !== id && peopleById.get(other)?.name === person?.name),
  );
  // Comes after the hooks, which React requires to run in the same order on every render.
  if (!person) return null;
  const open = () => void dispatch(lateBound.getChatsActions().openChat(id, false));
  return (
    <li>
      <button
        type="button"
        className={styles.person}
        data-arrow-row={id}
        tabIndex={isTabStop ? 0 : -1}
        aria-current={isOpen || undefined}
        onClick={open}
      >
        <UserRow
          user={person}
          showToolTip
          showBadge
          showLookaheadValue={isSearching}
          isConnectedToSocket={isConnected}
          isCurrentUser={isSelf}
          previewText={isSelf ? translator.__('chat_message_yourself') : hasNamesake ? (person.email ?? '') : ''}
          statusSlot={<UserStatusIndicator userId={id} />}
        />
      </button>
    </li>
  );
});
