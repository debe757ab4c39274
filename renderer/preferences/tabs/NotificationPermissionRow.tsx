import { Badge, Button, Group } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import { useNotificationPermission } from '../useNotificationPermission';

/** Shows whether macOS allows notifications, with a button that opens the system's settings. */
export function NotificationPermissionRow() {
  const { status, openSettings } = useNotificationPermission();
  const isAllowed = status === 'authorized' || status === 'provisional';
  return (
    <Group gap="sm">
      {status === 'denied' && <Badge color="yellow">{translator.__('notif_perm_blocked')}</Badge>}
      {isAllowed && <Badge color="green">{translator.__('notif_perm_allowed')}</Badge>}
      <Button size="xs" variant="default" onClick={openSettings}>
        {translator.__('notif_perm_open_settings')}
      </Button>
    </Group>
  );
}
