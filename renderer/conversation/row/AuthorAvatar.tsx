import { shallowEqual, useSelector } from 'react-redux';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { RootState } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { senderRecord } from './parts/senderRecord';

export type Authored = Pick<Message, 'userId' | 'userName' | 'userImage'>;

/**
 * Returns what is needed to show an author's photo. The online status isn't included, because it changes often and
 * would render the photo again each time.
 */
export function selectAvatar(state: RootState, author: Authored) {
  const { id, name, photo, hasDefaultImage, iconProps } = senderRecord(state.peopleData.peopleById, author);
  return { id, name, photo, hasDefaultImage, iconProps };
}

interface AuthorAvatarProps {
  author: Authored;
  /** Width and height in pixels. */
  size: number;
}

/**
 * The photo or icon of an author. It comes from the store if possible, because messages don't contain the icon of Ask
 * AI.
 */
export function AuthorAvatar({ author, size }: AuthorAvatarProps) {
  const { name, photo, hasDefaultImage, iconProps } = useSelector(
    (state: RootState) => selectAvatar(state, author),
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
