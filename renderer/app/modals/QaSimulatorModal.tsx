/*
 * Renders a full-screen dialog that shows a spinner while the dashboard is being reached, an
 * iframe once it answers, or instructions with a retry button. Opening the dialog or clicking the
 * button starts an attempt with `reachQaDashboard`, and its outcome becomes the state that selects
 * the view. Attempts are numbered, and an outcome is stored only if no newer attempt has begun and
 * the component is still mounted. The container at the end connects the dialog to the store.
 */
import { Button } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { toggleQaSimulatorModal } from '../../modals/qaSimulatorModal';
import styles from './QaSimulatorModal.module.css';
import { type QaDashboardOutcome, reachQaDashboard } from './reachQaDashboard';

const DASHBOARD = 'http://127.0.0.1:3000/';

/**
 * Translation keys for the reasons that the start request can report. A reason that isn't listed
 * here leaves out the explanation, but the instructions and the button still appear.
 */
const reasonKeys: Record<string, string> = {
  'bundle-missing': 'qa_simulator_bundle_missing',
  windows: 'qa_simulator_windows',
  'simulator-not-found': 'qa_simulator_not_found',
  'spawn-failed': 'qa_simulator_spawn_failed',
};

function Unavailable({ reason, onRetry }: { reason: string; onRetry: () => void }) {
  // The own-property check matters because the reason comes from outside this component. A plain
  // lookup of "constructor" would find an inherited function instead of a translation key.
  const reasonKey = Object.hasOwn(reasonKeys, reason) ? reasonKeys[reason] : undefined;
  return (
    <div className={styles.face}>
      <h3>{translator.__('qa_simulator_not_running')}</h3>
      <p>{translator.__('qa_simulator_start_by')}</p>
      <pre>./qa-sim.sh dashboard</pre>
      {reasonKey && <p className={styles.reason}>{translator.__(reasonKey)}</p>}
      <Button onClick={onRetry}>{translator.__('qa_simulator_retry')}</Button>
    </div>
  );
}

interface QaSimulatorModalProps {
  isOpenQaSimulatorModal: boolean;
  toggleQaSimulatorModal: (toggle: boolean) => void;
}

/** Shows the dashboard of the load tester, a separate program for test builds that creates rooms and messages. */
export function QaSimulatorModal({ isOpenQaSimulatorModal: isOpen, ...props }: QaSimulatorModalProps) {
  const [dashboard, setDashboard] = useState<QaDashboardOutcome | { phase: 'starting' }>({ phase: 'starting' });
  // A ref rather than state, because an attempt that is still waiting must read the current
  // number, not the one from the render in which it began.
  const attempt = useRef(0);

  // Reopening the dialog during attempt 1 starts attempt 2. From then on `isLatest` returns false
  // for attempt 1, which ends its polling and discards its outcome.
  const reach = async () => {
    const own = ++attempt.current;
    const isLatest = () => attempt.current === own;
    setDashboard({ phase: 'starting' });
    const outcome = await reachQaDashboard(isLatest);
    // Checked again after the wait, because a superseded attempt still returns "unavailable",
    // which would replace the spinner or the dashboard of the newer one.
    if (isLatest()) setDashboard(outcome);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: tries to reach the dashboard only when the dialog opens
  useEffect(() => {
    // A dashboard that was reached stays "ready" while this component is mounted, so reopening
    // shows the iframe without a new probe. After a failure, reopening tries again.
    if (isOpen && dashboard.phase !== 'ready') void reach();
  }, [isOpen]);
  // Unmounting raises the number too, so a pending attempt stops polling and doesn't set state
  // afterwards.
  useEffect(
    () => () => {
      attempt.current += 1;
    },
    [],
  );

  return (
    <Dialog
      fullScreen
      opened={isOpen}
      onClose={() => props.toggleQaSimulatorModal(false)}
      title={translator.__('qa_simulator')}
      radius={0}
      classNames={{ content: styles.content, header: styles.header, body: styles.body }}
    >
      {dashboard.phase === 'ready' && (
        <iframe className={styles.frame} title={translator.__('qa_simulator_frame')} src={DASHBOARD} />
      )}
      {dashboard.phase === 'starting' && (
        <div className={styles.face} role="status">
          <Spinner size={32} />
          {translator.__('qa_simulator_starting')}
        </div>
      )}
      {dashboard.phase === 'unavailable' && <Unavailable reason={dashboard.reason} onRetry={reach} />}
    </Dialog>
  );
}

export function QaSimulatorModalContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const isOpen = useSelector((state: RootState) => state.modals.qaSimulatorModal.isOpenQaSimulatorModal);
  const toggle = (open: boolean) => dispatch(toggleQaSimulatorModal(open));
  return <QaSimulatorModal isOpenQaSimulatorModal={isOpen} toggleQaSimulatorModal={toggle} />;
}
