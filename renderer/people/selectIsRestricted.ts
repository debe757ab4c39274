import type { RootState } from '../foundation/store/store';

/** True when the signed-in user may neither write messages nor download files. */
export const selectIsRestricted = ({ peopleData, auth }: RootState): boolean =>
  peopleData.peopleById.get(auth.currentUserId)?.isRestricted === true;
