/*
 * Looks up the signed-in user's name, with an empty string as fallback.
 */
import type { RootState } from '../../../foundation/store/store';

export const selectMyName = ({ auth, peopleData }: RootState): string =>
  peopleData.peopleById.get(auth.currentUserId)?.name ?? '';
