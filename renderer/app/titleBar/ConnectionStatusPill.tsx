/*
 * Shows a button with a menu in the title bar while there is a connection problem, and nothing
 * otherwise. The `problem` prop first passes through `useShownProblem`, which holds back short
 * network drops. The delayed result, not the prop, selects the texts and tells `useRetry` when to
 * stop its spinner.
 */
import { Menu } from '@mantine/core';
import { RefreshCw, SignalHigh } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { type ConnectionProblem, connectionIssueTexts } from '../connectionIssue';
import styles from './TitleBar.module.css';

const SHORT_DROP_MS = 5000;
const RETRY_MS = 10_000;

interface ConnectionStatusPillProps {
  problem: ConnectionProblem | null;
  onRetry: () => void;
  onCheckConnectivity: () => void;
}

/**
 * Hides network problems that last less than five seconds, unless another problem is already shown. All other changes
 * are shown immediately.
 */
function useShownProblem(problem: ConnectionProblem | null): ConnectionProblem | null {
  // A server problem is visible from the first render. A network problem starts hidden and has to
  // wait like any later one.
  const [shown, setShown] = useState<ConnectionProblem | null>(problem === 'server' ? problem : null);
  // A ref, so that the effect can read the current value without depending on it and running again
  // after each `setShown`.
  const isShowing = useRef(shown !== null);
  useEffect(() => {
    const show = () => {
      isShowing.current = problem !== null;
      setShown(problem);
    };
    // A change from "server" to "network" shows at once, because the pill is already visible. The
    // end of a problem also takes this path and hides the pill.
    if (problem !== 'network' || isShowing.current) {
      show();
      return undefined;
    }
    const timer = setTimeout(show, SHORT_DROP_MS);
    // If the network returns after 3 seconds, this cancels the timer and the pill never appears.
    return () => clearTimeout(timer);
  }, [problem]);
  return shown;
}

/** After the user has clicked "Retry Now", shows a spinner for ten seconds or until the connection is back. */
function useRetry(hasProblem: boolean, onRetry: () => void) {
  const [isRetrying, setIsRetrying] = useState(false);
  useEffect(() => {
    if (!isRetrying) return undefined;
    // Ends the retry early, so that a problem that follows soon does not start with a spinner. A
    // change from one problem to another leaves `hasProblem` true and the timer running.
    if (!hasProblem) {
      setIsRetrying(false);
      return undefined;
    }
    const timer = setTimeout(() => setIsRetrying(false), RETRY_MS);
    return () => clearTimeout(timer);
  }, [isRetrying, hasProblem]);
  const retry = () => {
    setIsRetrying(true);
    onRetry();
  };
  return { isRetrying, retry };
}

export function ConnectionStatusPill({ problem, onRetry, onCheckConnectivity }: ConnectionStatusPillProps) {
  const shown = useShownProblem(problem);
  // Must stay above the early return, because React needs the same hooks in each render.
  const { isRetrying, retry } = useRetry(shown !== null, onRetry);
  if (!shown) return null;
  const { icon, pill, detail } = connectionIssueTexts[shown];
  return (
    <Menu position="bottom-end" width={260}>
      <Menu.Target>
        <button type="button" className={`${styles.toggle} ${styles.problem}`} title={translator.__(detail)}>
          {isRetrying ? <Spinner size={14} /> : <Icon icon={icon} size={15} />}
          {translator.__(pill)}
        </button>
      </Menu.Target>
      <Menu.Dropdown>
        <div className={styles.detail}>{translator.__(detail)}</div>
        <Menu.Divider />
        <Menu.Item
          leftSection={<Icon icon={RefreshCw} size={16} />}
          closeMenuOnClick={false}
          // `disabled` is not used, because a disabled button would lose the keyboard focus.
          data-disabled={isRetrying || undefined}
          onClick={() => isRetrying || retry()}
        >
          {translator.__('retry_now')}
        </Menu.Item>
        <Menu.Item leftSection={<Icon icon={SignalHigh} size={16} />} onClick={onCheckConnectivity}>
          {translator.__('check_connectivity')}
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}
