import { useSelector } from 'react-redux';
import type { RootState } from '../store/store';

/** True when the page can reach the company's server, as far as it knows. */
export const selectIsReachable = ({ navigation, common }: RootState): boolean =>
  navigation.isOnline !== false && !common.serverDown && !common.isFailing;

export const useIsReachable = (): boolean => useSelector(selectIsReachable);
