/*
 * Shows who wrote a message: a picture that opens the person's profile, and the name with the
 * emoji of their custom status. The two parts are separate components, so a change of status
 * doesn't render the picture again through its own selectors.
 */
import { useEffect } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { initUserProfileModal } from '../../modals/userProfileModal';
import { activeCustomStatus, selectUserStatus } from '../../people/status/statusSelectors';
import { wantStatuses } from '../../people/status/userStatuses';
import { UserStatusEmoji } from '../../people/UserStatusEmoji';
import { AuthorAvatar, type Authored, selectAvatar } from './AuthorAvatar';
import styles from './MessageRow.module.css';

const AVATAR_SIZE = 32;

export function AuthorPicture({ msg }: { msg: Authored }) {
  const dispatch = useDispatch<AppDispatch>();
  // `selectAvatar` builds a new object on each call. Without `shallowEqual`, every change in the
  // store would render the button again.
  const { id, name } = useSelector((state: RootState) => selectAvatar(state, msg), shallowEqual);
  return (
    <button
      type="button"
      className={styles.picture}
      aria-label={name}
      onClick={() => id && dispatch(initUserProfileModal(id))}
    >
      <AuthorAvatar author={msg} size={AVATAR_SIZE} />
    </button>
  );
}

export function AuthorName({ userId, name }: { userId: number | null; name: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const status = useSelector((state: RootState) => selectUserStatus(state, userId));
  // Asks for the author's status when the name appears or its user changes. Authors without an ID
  // are skipped.
  useEffect(() => {
    if (userId) dispatch(wantStatuses([userId]));
  }, [userId, dispatch]);
  const shown = status && activeCustomStatus(status);
  return (
    <>
      <b dir="auto" title={name}>
        {name}
      </b>
      {shown?.emoji && <UserStatusEmoji emoji={shown.emoji} text={shown.text} />}
    </>
  );
}
