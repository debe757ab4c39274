/*
 * Runs a connection check when the dialog is mounted and shows its result. The two server statuses
 * live in the store: the effect sets both to `idle`, then starts the check after a pause. While
 * either is still `idle`, the dialog shows a spinner, and after that the outcome for both servers.
 * Closing only changes the store flag, so the parent has to unmount the dialog.
 */
import { Button } from '@mantine/core';
import { Wifi, WifiOff } from 'lucide-react';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { getAppName } from '../../foundation/identity/appIdentity';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { setServerStatus } from '../../navigation/connectionThunks';
import { navigationSliceActions, type ServerStatus } from '../../navigation/navigationSlice';
import { toggleConnectivityCheckModal } from '../../navigation/panelThunks';
import styles from './ConnectivityCheckModal.module.css';

/**
 * The check starts only after this pause, so the spinner is visible for at least two seconds after
 * the reset, even if the servers answer at once.
 */
const START_MS = 2000;

function ServerLine({ name, status }: { name: string; status: ServerStatus }) {
  // A status other than `connected` is shown as disconnected. `idle` doesn't get here, because the
  // outcome is drawn only after both statuses have changed.
  const isConnected = status === 'connected';
  return (
    <p className={styles.line}>
      {translateFormat('label_colon', { label: translator.__(name) })}{' '}
      <strong className={isConnected ? styles.passed : styles.failed}>
        {translator.__(isConnected ? 'connected_word' : 'disconnected_word')}
      </strong>
    </p>
  );
}

function Checking() {
  return (
    <div className={styles.body}>
      <Spinner size={32} />
      <strong>{translator.__('please_wait')}</strong>
      <span className={styles.muted}>{translator.__('checking_outbound_connectivity')}</span>
    </div>
  );
}

function Outcome({ app, messaging }: { app: ServerStatus; messaging: ServerStatus }) {
  // Both servers must be connected to pass. If the app server is connected but messaging isn't,
  // the heading reports a failure, and the two lines below show which server is the cause.
  const hasPassed = app === 'connected' && messaging === 'connected';
  const text = hasPassed ? 'you_connected_server' : 'unable_establish_connection_server';
  return (
    <div className={styles.body}>
      <Icon icon={hasPassed ? Wifi : WifiOff} size={40} className={hasPassed ? styles.passed : styles.failed} />
      <strong>{translator.__(hasPassed ? 'check_passed' : 'check_failed')}</strong>
      <span className={styles.muted}>{translator.__(text).replace('$appname', getAppName())}</span>
      <div>
        <ServerLine name="application_server" status={app} />
        <ServerLine name="messaging_server" status={messaging} />
      </div>
    </div>
  );
}

/** Shows whether the company's server and its push service can be reached. */
export function ConnectivityCheckModal() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const app = useSelector((state: RootState) => state.navigation.appServerStatus);
  const messaging = useSelector((state: RootState) => state.navigation.socketServerStatus);
  const domain = useSelector((state: RootState) => state.auth.domain);
  const close = () => dispatch(toggleConnectivityCheckModal(false));

  useEffect(() => {
    // The store may still hold the result of an earlier check. Without this reset, that result
    // would be shown during the pause as if it were new.
    dispatch(navigationSliceActions.setAppServerStatus('idle'));
    dispatch(navigationSliceActions.setSocketServerStatus('idle'));
    // The cleanup cancels the timer if the dialog is closed or the domain changes during the
    // pause, so no check starts for an outdated domain. A check that has already started is not
    // cancelled here.
    const timer = setTimeout(() => dispatch(setServerStatus(domain)), START_MS);
    return () => clearTimeout(timer);
  }, [domain, dispatch]);

  return (
    <Dialog opened onClose={close} title={translator.__('connectivity_check')}>
      {app === 'idle' || messaging === 'idle' ? <Checking /> : <Outcome app={app} messaging={messaging} />}
      <footer className={dialogStyles.buttons}>
        <Button onClick={close}>{translator.__('done_word')}</Button>
      </footer>
    </Dialog>
  );
}
