/*
 * Combines three store flags into one answer; an `isOnline` that isn't exactly false counts as
 * online.
 */
import { useSelector } from 'react-redux';
import type { RootState } from '../store/store';

export const selectIsReachable = ({ navigation, common }: RootState): boolean =>
  navigation.isOnline !== false && !common.serverDown && !common.isFailing;

export const useIsReachable = (): boolean => useSelector(selectIsReachable);
