/*
 * Counts the app as online unless the flag is exactly false, so undefined also means online.
 */
import type { RootState } from '../foundation/store/store';

export const selectIsOnline = ({ navigation }: RootState): boolean => navigation.isOnline !== false;
