import { Button, Tooltip } from '@mantine/core';
import { AppLogoMark } from '../../foundation/controls/AppLogoMark';
import { getAppVersion } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import { translator } from '../../foundation/text/translator';
import type { ConnectionProblem } from '../connectionIssue';
import { ConnectionStatusPill } from './ConnectionStatusPill';
import { HelpMenu } from './HelpMenu';
import styles from './TitleBar.module.css';
import { MacWindowButtons, WindowsWindowButtons } from './WindowButtons';

interface TitleBarProps {
  isSignedIn: boolean;
  /** A downloaded update, which a restart installs. */
  update: { version: string | null; held: boolean; isRestarting?: boolean } | null;
  onRestartToUpdate: () => void;
  /** Set when an update on macOS can only be installed with an administrator's password. */
  allowUpdates: { version: string | null } | null;
  onAllowUpdates: () => void;
  /**
   * Set when the servers will soon reject this version of the app, but the update can't be installed yet, for example
   * during its download.
   */
  requiredNotice: { title: string; detail: string } | null;
  onShowUpdates: () => void;
  connectionProblem: ConnectionProblem | null;
  onRetryConnection: () => void;
  onCheckConnectivity: () => void;
}

function UpdateButton(props: TitleBarProps) {
  const { update, onRestartToUpdate, allowUpdates, onAllowUpdates, requiredNotice, onShowUpdates } = props;
  if (update) {
    return (
      <Tooltip label={translator.__('update_restart_held_hint')} disabled={!update.held}>
        {/* `disabled` is not used, because a disabled button gets no pointer events and would not show the tooltip. */}
        <Button
          className={styles.update}
          size="compact-sm"
          loading={update.isRestarting}
          data-disabled={update.held || undefined}
          aria-disabled={update.held}
          onClick={() => update.held || onRestartToUpdate()}
        >
          {translator.__('update_restart_to_update')}
        </Button>
      </Tooltip>
    );
  }
  if (allowUpdates) {
    return (
      <Tooltip label={translator.__('update_allow_updates_hint')}>
        <Button className={styles.update} size="compact-sm" onClick={onAllowUpdates}>
          {translator.__('update_allow_updates')}
        </Button>
      </Tooltip>
    );
  }
  if (!requiredNotice) return null;
  return (
    <Tooltip label={requiredNotice.detail}>
      <Button className={styles.update} size="compact-sm" variant="light" color="yellow" onClick={onShowUpdates}>
        {requiredNotice.title}
      </Button>
    </Tooltip>
  );
}

/** Replaces the system's title bar. Also shows connection problems, updates and the help menu. */
export function TitleBar(props: TitleBarProps) {
  const { isMac, isWindows } = platform.env;
  return (
    <header id="titleBarContainer" className={styles.bar}>
      {isMac && <MacWindowButtons />}
      <div className={styles.brand}>
        <AppLogoMark size={18} gradientId="title-bar-logo" />
        <span>Dadizi Desktop</span>
        <span className={styles.version}>(v{getAppVersion()})</span>
      </div>
      <div className={styles.controls}>
        <ConnectionStatusPill
          problem={props.connectionProblem}
          onRetry={props.onRetryConnection}
          onCheckConnectivity={props.onCheckConnectivity}
        />
        <UpdateButton {...props} />
        <HelpMenu isSignedIn={props.isSignedIn} />
      </div>
      {isWindows && <WindowsWindowButtons />}
    </header>
  );
}
