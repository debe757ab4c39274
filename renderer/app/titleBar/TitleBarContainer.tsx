import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { toggleConnectivityCheckModal } from '../../navigation/panelThunks';
import { requestUpdateAllow, requestUpdateRestart } from '../../updates/updateActions';
import { selectAllowUpdatesPrompt, selectRestartReady } from '../../updates/updateSelectors';
import { connectionIssue } from '../connectionIssue';
import { retryConnectivityNow } from '../retryConnectivityNow';
import { isMessagingDown } from '../windowFocus';
import { TitleBar } from './TitleBar';

function selectProblem(state: RootState) {
  if (!state.auth.isLoggedIn) return null;
  return connectionIssue(state.navigation.isOnline, isMessagingDown(state), state.common.serverDown);
}

export function TitleBarContainer() {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <TitleBar
      isSignedIn={useSelector((state: RootState) => state.auth.isLoggedIn)}
      update={useSelector(selectRestartReady)}
      onRestartToUpdate={() => dispatch(requestUpdateRestart())}
      allowUpdates={useSelector(selectAllowUpdatesPrompt)}
      onAllowUpdates={() => dispatch(requestUpdateAllow())}
      connectionProblem={useSelector(selectProblem)}
      onRetryConnection={retryConnectivityNow}
      onCheckConnectivity={() => dispatch(toggleConnectivityCheckModal(true))}
    />
  );
}
