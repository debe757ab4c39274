import { useSelector } from 'react-redux';
import type { RootState } from '../store/store';

/** Whether the company's server answers, as far as the page knows: there is a network, and no outage. */
export const selectIsReachable = ({ navigation, common }: RootState): boolean =>
  navigation.isOnline !== false && !common.serverDown && !common.isFailing;

export const useIsReachable = (): boolean => useSelector(selectIsReachable);
