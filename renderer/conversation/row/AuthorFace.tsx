import { shallowEqual, useSelector } from 'react-redux';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { RootState } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { senderRecord } from './parts/senderRecord';

export type Authored = Pick<Message, 'userId' | 'userName' | 'userImage'>;

/** Without the presence, which changes all day. */
export function selectFace(state: RootState, author: Authored) {
  const { id, name, photo, hasDefaultImage, iconProps } = senderRecord(state.peopleData.peopleById, author);
  return { id, name, photo, hasDefaultImage, iconProps };
}

interface AuthorFaceProps {
  author: Authored;
  /** Side in pixels. */
  size: number;
}

/** The picture of somebody who writes. What a message tells of them lacks the icon that Ask AI has in place of initials. */
export function AuthorFace({ author, size }: AuthorFaceProps) {
  const { name, photo, hasDefaultImage, iconProps } = useSelector(
    (state: RootState) => selectFace(state, author),
    shallowEqual,
  );
  return (
    <ProfileImageContainer
      name={name || '?'}
      photo={photo}
      defaultImage={hasDefaultImage}
      iconProps={iconProps as { class?: string }}
      svgSize={size}
    />
  );
}
