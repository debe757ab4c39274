import type { RootState } from '../foundation/store/store';

/** Whether the signed-in person may neither write nor download. */
export const selectIsRestricted = ({ peopleData, auth }: RootState): boolean =>
  peopleData.peopleById.get(auth.currentUserId)?.isRestricted === true;
