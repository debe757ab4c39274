/*
 * Connects the title bar to the Redux store: it reads the sign-in state, the update states and the
 * connection problem, and supplies callbacks that mostly dispatch actions. While a required update
 * is at the stage 'block', the bar gets null for the three update offers and for the connection
 * problem, so what remains is the window's own controls and the help menu.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { toggleConnectivityCheckModal } from '../../navigation/panelThunks';
import { initPreferenceModal } from '../../preferences/preferenceActions';
import { preferenceTabs } from '../../preferences/preferenceTabs';
import { selectRequiredUpdate } from '../../updates/requiredUpdateView';
import { requestUpdateAllow, requestUpdateRestart } from '../../updates/updateActions';
import { selectAllowUpdatesPrompt, selectRestartReady } from '../../updates/updateSelectors';
import { connectionIssue } from '../connectionIssue';
import { retryConnectivityNow } from '../retryConnectivityNow';
import { isMessagingDown } from '../windowFocus';
import { TitleBar } from './TitleBar';

/**
 * Gives null for a signed-out user even when `isOnline` is false, so no connection problem reaches
 * the bar before sign-in.
 */
function selectProblem(state: RootState) {
  if (!state.auth.isLoggedIn) return null;
  return connectionIssue(state.navigation.isOnline, isMessagingDown(state), state.common.serverDown);
}

export function TitleBarContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const requiredUpdate = useSelector(selectRequiredUpdate);
  // When the user must update before continuing, a notice fills the whole window, so the title bar doesn't offer the
  // update too.
  const isBlocked = requiredUpdate?.stage === 'block';
  // The selectors run whether or not `isBlocked` is true, because React needs the same hooks in
  // the same order on each render. The blocked case is therefore applied to the results, further
  // down.
  const [update, allowUpdates, problem] = [
    useSelector(selectRestartReady),
    useSelector(selectAllowUpdatesPrompt),
    useSelector(selectProblem),
  ];
  return (
    <TitleBar
      isSignedIn={useSelector((state: RootState) => state.auth.isLoggedIn)}
      update={isBlocked ? null : update}
      onRestartToUpdate={() => dispatch(requestUpdateRestart())}
      allowUpdates={isBlocked ? null : allowUpdates}
      onAllowUpdates={() => dispatch(requestUpdateAllow())}
      requiredNotice={isBlocked ? null : requiredUpdate}
      onShowUpdates={() => dispatch(initPreferenceModal(preferenceTabs.about))}
      connectionProblem={isBlocked ? null : problem}
      onRetryConnection={retryConnectivityNow}
      onCheckConnectivity={() => dispatch(toggleConnectivityCheckModal(true))}
    />
  );
}
