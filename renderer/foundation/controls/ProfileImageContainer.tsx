/*
 * Connects the profile image to the store. It selects the session, the domain and the cached image
 * under the photo's `blobKeyOf` key, so the picture replaces the initials as soon as the store has
 * an entry for that key.
 */
import { useSelector } from 'react-redux';
import { blobKeyOf } from '../addresses';
import type { RootState } from '../store/store';
import { ProfileImage, type ProfileImageProps } from './ProfileImage';
import { withErrorHandler } from './withErrorHandler';

/**
 * Callers can't pass these three props, because they come from the store.
 */
type Props = Omit<ProfileImageProps, 'sessionId' | 'domain' | 'cachedImage'>;

export const ProfileImageContainer = withErrorHandler(function ProfileImageOfStore(props: Props) {
  const sessionId = useSelector((state: RootState) => state.auth.sessionId);
  const domain = useSelector((state: RootState) => state.auth.domain);
  const cachedImage = useSelector((state: RootState) => state.mediaCache[blobKeyOf(props.photo)]);
  return <ProfileImage {...props} sessionId={sessionId} domain={domain} cachedImage={cachedImage} />;
});
