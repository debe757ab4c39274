/*
 * Offers the resolved profile as a memoized selector. The `auth` fields are selected one by one,
 * because an input selector that built an object would return a new one each time and defeat the
 * memoization.
 */
import { createSelector } from '@reduxjs/toolkit';
import { selectBootstrapUser } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';
import { resolveOwnProfile } from './resolveOwnProfile';

export const selectOwnProfile = createSelector(
  [
    ({ peopleData, auth }: RootState) => peopleData.peopleById.get(auth.currentUserId),
    selectBootstrapUser,
    ({ auth }: RootState) => auth.currentUserId,
    ({ auth }: RootState) => auth.currentUserName,
    ({ auth }: RootState) => auth.currentUserImage,
  ],
  (record, bootstrap, id, name, image) => resolveOwnProfile({ record, bootstrap, auth: { id, name, image } }),
);
