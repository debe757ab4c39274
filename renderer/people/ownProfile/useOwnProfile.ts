/*
 * Gives components the resolved profile of the signed-in user. Each source has its own
 * subscription, and `useMemo` keeps the same profile object until one of them changes, so
 * components that compare it by reference don't update needlessly.
 */
import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { selectBootstrapUser } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';
import { resolveOwnProfile } from './resolveOwnProfile';

export function useOwnProfile() {
  const id = useSelector((state: RootState) => state.auth.currentUserId);
  const name = useSelector((state: RootState) => state.auth.currentUserName);
  const image = useSelector((state: RootState) => state.auth.currentUserImage);
  const record = useSelector((state: RootState) => state.peopleData.peopleById.get(id));
  const bootstrap = useSelector(selectBootstrapUser);
  return useMemo(
    () => resolveOwnProfile({ record, bootstrap, auth: { id, name, image } }),
    [record, bootstrap, id, name, image],
  );
}
