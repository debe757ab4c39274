/*
 * Draws a button that looks like a person's row and stands for the user's chat with themselves. It
 * takes the current user's ID and data from the store, and `noteToSelfPerson` turns them into what
 * `UserRow` shows. The parent decides when the row appears and what a click does.
 */
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { UserRow } from '../../people/rows/UserRow';
import { noteToSelfPerson } from '../store/directChatPerson';
import styles from './NoteToSelfLeadRow.module.css';

/** Row that opens the user's chat with themselves. Hidden once that chat exists. */
export function NoteToSelfLeadRow({ onOpen }: { onOpen: () => void }) {
  const userId = useSelector((state: RootState) => state.auth.currentUserId);
  const person = useSelector((state: RootState) => state.peopleData.peopleById.get(userId));
  return (
    <button type="button" className={styles.row} onClick={onOpen}>
      <UserRow
        user={noteToSelfPerson(Number(userId), person)}
        hidePresence
        previewText={translator.__('chat_note_to_self_hint')}
      />
    </button>
  );
}
