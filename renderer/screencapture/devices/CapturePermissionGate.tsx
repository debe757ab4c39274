/*
 * Shows a dialog with one row for each permission that a recording needs. The button in a row
 * requests a permission that hasn't been decided yet, and opens the settings for any other status
 * except granted. The components keep no state: clicks go to the parent through the callbacks, and
 * the display changes only with new props. The recording can be started from here once every
 * required permission is granted.
 */
import { Badge, Button } from '@mantine/core';
import { Check, RefreshCw } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import styles from './CapturePermissionGate.module.css';
import {
  type CapturePermissionKind,
  type CapturePermissionStatus,
  type CapturePermissionStatuses,
  capturePermissionRows,
  permissionStatusKey,
} from './capturePermissions';

interface CapturePermissionGateProps {
  open: boolean;
  /** The permissions that the recording needs, in the order in which they are shown. */
  required: readonly CapturePermissionKind[];
  /**
   * Has a status for every kind, but only the kinds in `required` are shown and decide whether the
   * recording can start.
   */
  statuses: CapturePermissionStatuses;
  /**
   * While true, the buttons for requesting, opening settings, rechecking and starting are blocked.
   * The dialog can still be closed.
   */
  busy: boolean;
  onRequest: (kind: CapturePermissionKind) => void;
  onOpenSettings: (kind: CapturePermissionKind) => void;
  onRecheck: () => void;
  /**
   * Called only when all required permissions are granted and `busy` is false.
   */
  onProceed: () => void;
  onClose: () => void;
}

/**
 * The gate spreads its own props into each row, so the shared names and types are taken from
 * there.
 */
interface RowProps extends Pick<CapturePermissionGateProps, 'busy' | 'onRequest' | 'onOpenSettings'> {
  kind: CapturePermissionKind;
  status: CapturePermissionStatus;
}

function PermissionRow({ kind, status, busy, onRequest, onOpenSettings }: RowProps) {
  const { label, icon, blurb } = capturePermissionRows[kind];
  const isGranted = status === 'granted';
  // Only this status leads to `onRequest`. `denied`, `restricted` and `unknown` all lead to
  // `onOpenSettings`.
  const isNew = status === 'not-determined';
  return (
    <li className={styles.row}>
      <Icon icon={icon} size={20} />
      <div className={styles.about}>
        <strong>{translator.__(label)}</strong>
        <Badge
          size="sm"
          variant="light"
          color={isGranted ? 'green' : 'gray'}
          leftSection={isGranted && <Icon icon={Check} size={12} />}
        >
          {translator.__(permissionStatusKey(status))}
        </Badge>
        <p>{translator.__(blurb)}</p>
        {kind === 'screen' && !isGranted && <p className={styles.note}>{translator.__('clips_permission_restart')}</p>}
      </div>
      {!isGranted && (
        <Button
          size="xs"
          variant={isNew ? 'filled' : 'default'}
          disabled={busy}
          onClick={() => (isNew ? onRequest : onOpenSettings)(kind)}
        >
          {translator.__(isNew ? 'clips_permission_allow' : 'clips_permission_settings')}
        </Button>
      )}
    </li>
  );
}

/** Lists the permissions that a recording needs, and lets the user grant missing ones before it starts. */
export function CapturePermissionGate(props: CapturePermissionGateProps) {
  const { open, required, statuses, busy, onRecheck, onProceed, onClose } = props;
  // Kinds that aren't required have no influence: if only `screen` is required, a denied camera
  // doesn't matter. `unknown` counts as missing. An empty `required` is ready at once, because
  // `every` is true for an empty array.
  const isReady = required.every((kind) => statuses[kind] === 'granted');
  return (
    <Dialog centered opened={open} onClose={onClose} title={translator.__('clips_permissions_title')}>
      <p className={styles.intro}>
        {translator.__(required.length > 1 ? 'clips_permissions_intro_many' : 'clips_permissions_intro_one')}
      </p>
      <ul className={styles.rows}>
        {required.map((kind) => (
          <PermissionRow key={kind} {...props} kind={kind} status={statuses[kind]} />
        ))}
      </ul>
      {isReady && (
        <p role="status" className={styles.ready}>
          {translator.__('clips_permissions_ready')}
        </p>
      )}
      <footer className={dialogStyles.buttons}>
        <Button
          variant="subtle"
          loading={busy}
          leftSection={<Icon icon={RefreshCw} size={16} />}
          onClick={onRecheck}
          className={styles.recheck}
        >
          {translator.__('clips_permissions_recheck')}
        </Button>
        <Button variant="default" onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button disabled={!isReady || busy} onClick={onProceed}>
          {translator.__('clips_start_recording')}
        </Button>
      </footer>
    </Dialog>
  );
}
