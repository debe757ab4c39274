/*
 * Shows whether the microphone and the screen may be recorded, and leads the user to the matching
 * page of the system settings. The dialog doesn't ask the system itself: it draws the statuses
 * that its parent passes, so a change made in the settings appears only when new statuses arrive.
 */
import { Button } from '@mantine/core';
import { Dialog } from '../foundation/dialogs/Dialog';
import dialogStyles from '../foundation/dialogs/Dialog.module.css';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { translator } from '../foundation/text/translator';
import styles from './PermissionsModal.module.css';

/**
 * `openSettings` appends the page's name, which gives for example an address ending in
 * `Privacy_ScreenCapture`.
 */
const SETTINGS_PAGE = 'x-apple.systempreferences:com.apple.preference.security?Privacy_';

interface PermissionRowProps {
  name: string;
  description: string;
  granted: boolean;
}

export function PermissionRow({ name, description, granted }: PermissionRowProps) {
  return (
    <li className={styles.row}>
      <span>
        <strong>{name}</strong>
        <small>{description}</small>
      </span>
      <span className={granted ? styles.allowed : styles.needed}>
        {translator.__(granted ? 'permissions_dialog_allowed' : 'permissions_dialog_needs_access')}
      </span>
    </li>
  );
}

/**
 * The values are plain strings. Only 'granted' counts as allowed, so 'denied' and 'unknown' look
 * the same in the dialog.
 */
export type PermissionStatuses = Record<'mic' | 'screen', string>;

interface PermissionsDialogProps {
  isOpen: boolean;
  statuses: PermissionStatuses;
  onClose: () => void;
}

/** Explains which macOS permissions a meeting recording needs. */
export function PermissionsDialog({ isOpen, statuses, onClose: close }: PermissionsDialogProps) {
  const isScreenGranted = statuses.screen === 'granted';
  // One button serves both permissions, and the screen comes first. If both are missing, it opens
  // the screen page; once the screen is granted, it opens the microphone page. A failure is
  // logged, because otherwise the promise would be rejected without a handler.
  const openSettings = () =>
    platform.shell
      .openExternal(`${SETTINGS_PAGE}${isScreenGranted ? 'Microphone' : 'ScreenCapture'}`)
      .catch((failure) => log.error('[PermissionsModal] openExternal', failure?.message));

  return (
    <Dialog opened={isOpen} onClose={close} title={translator.__('permissions_dialog_title')}>
      <p className={styles.lead}>{translator.__('permissions_dialog_body')}</p>
      <ul className={styles.list}>
        <PermissionRow
          name={translator.__('permissions_dialog_mic')}
          description={translator.__('permissions_dialog_mic_desc')}
          granted={statuses.mic === 'granted'}
        />
        <PermissionRow
          name={translator.__('permissions_dialog_screen')}
          description={translator.__('permissions_dialog_screen_desc')}
          granted={isScreenGranted}
        />
      </ul>
      {!isScreenGranted && <small className={styles.note}>{translator.__('permissions_dialog_restart_note')}</small>}
      <footer className={dialogStyles.buttons}>
        <Button variant="default" onClick={close}>
          {translator.__('permissions_dialog_later')}
        </Button>
        <Button onClick={openSettings}>{translator.__('permissions_dialog_open_settings')}</Button>
      </footer>
    </Dialog>
  );
}
