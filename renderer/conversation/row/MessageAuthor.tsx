import { useEffect } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { initUserProfileModal } from '../../modals/userProfileModal';
import { activeCustomStatus, selectUserStatus } from '../../people/status/statusSelectors';
import { wantStatuses } from '../../people/status/userStatuses';
import { UserStatusEmoji } from '../../people/UserStatusEmoji';
import type { Message } from '../../server/chatAdapters/records';
import styles from './MessageRow.module.css';
import { senderRecord } from './parts/senderRecord';

type Authored = Pick<Message, 'userId' | 'userName' | 'userImage'>;

const AVATAR_SIZE = 32;

/** Without the presence, which changes all day. */
function selectFace(state: RootState, msg: Authored) {
  const { id, name, photo, hasDefaultImage, iconProps } = senderRecord(null, state.peopleData.peopleById, msg);
  return { id, name, photo, hasDefaultImage, iconProps };
}

export function AuthorPicture({ msg }: { msg: Authored }) {
  const dispatch = useDispatch<AppDispatch>();
  const { id, name, photo, hasDefaultImage, iconProps } = useSelector(
    (state: RootState) => selectFace(state, msg),
    shallowEqual,
  );
  return (
    <button
      type="button"
      className={styles.picture}
      aria-label={name}
      onClick={() => id && dispatch(initUserProfileModal(id))}
    >
      <ProfileImageContainer
        name={name}
        photo={photo}
        defaultImage={hasDefaultImage}
        iconProps={iconProps as { class?: string }}
        svgSize={AVATAR_SIZE}
      />
    </button>
  );
}

export function AuthorName({ userId, name }: { userId: number | null; name: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const status = useSelector((state: RootState) => selectUserStatus(state, userId));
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
