import { useSelector } from 'react-redux';
import type { RootState } from '../store/store';

/** Whether the company's server answers, as far as the page knows: there is a network, and no outage. */
export const useIsReachable = (): boolean =>
  useSelector(({ navigation, common }: RootState) => navigation.isOnline !== false && !common.serverDown);
