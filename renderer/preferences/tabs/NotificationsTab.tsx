import { Alert, Button, SegmentedControl } from '@mantine/core';
import { getEditionField, isDesktopBuild } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import { getOsName } from '../../foundation/systemInfo';
import { translator } from '../../foundation/text/translator';
import type { LocalPref } from '../localPref';
import styles from '../preferences.module.css';
import type { PreferenceHandlers } from '../usePreferenceHandlers';
import { NotificationPermissionRow } from './NotificationPermissionRow';
import { PreferenceSection } from './PreferenceSection';
import { PreferenceSwitch } from './PreferenceSwitch';

const appName = () => (isDesktopBuild ? getEditionField('name') : 'browser');
const isWindowsSystem = () => getOsName() === 'Windows';

function WindowsDelivery({ handlers }: { handlers: PreferenceHandlers }) {
  const { preferences, deliveryNotice } = handlers;
  const ways = [
    { value: 'built-in', label: translator.__('app_built_in_notifications') },
    { value: 'action center', label: translator.__('windows_action_center') },
  ];
  return (
    <>
      <PreferenceSection title="deliver_notifications_via">
        <SegmentedControl
          aria-label={translator.__('deliver_notifications_via')}
          value={preferences.deliverNotifVia}
          data={ways}
          onChange={(way) => handlers.chooseDelivery(way as LocalPref['deliverNotifVia'])}
        />
        {deliveryNotice && (
          <Alert color="yellow" withCloseButton onClose={handlers.dismissDeliveryNotice}>
            {deliveryNotice}
          </Alert>
        )}
      </PreferenceSection>
      {preferences.deliverNotifVia === 'action center' && (
        <PreferenceSection title="windows_action_center_options">
          <p>{translator.__('notification_settings_can_be_modified').replace('$appName', appName())}</p>
          <Button size="xs" variant="default" onClick={handlers.openSystemNotifications}>
            {translator.__('go_to_notifications_actions')}
          </Button>
        </PreferenceSection>
      )}
    </>
  );
}

export function NotificationsTab({ handlers }: { handlers: PreferenceHandlers }) {
  const { isWindows, isMac } = platform.env;
  const system = isWindowsSystem() ? 'windows' : 'macos';
  const tip = translator.__(`notify_new_chat_messages_tooltip_${system}`).replace('$name', appName());
  return (
    <>
      <PreferenceSection title="show_a_notification_toaster">
        <PreferenceSwitch name="notifyPresenceNew" label="notify_presence_change_followers" handlers={handlers} />
        <PreferenceSwitch name="notifyOnNewChatNew" label="notify_new_chat_messages" tip={tip} handlers={handlers} />
        {isDesktopBuild && (
          <PreferenceSwitch name="playChatNotifSound" label="play_sound_on_new_message" handlers={handlers} />
        )}
        {isDesktopBuild && isWindows && (
          <PreferenceSwitch
            name="autoCloseToaster"
            label="auto_close_toaster_after_n_seconds"
            tip={translator.__('auto_close_toaster_tooltip')}
            handlers={handlers}
          />
        )}
      </PreferenceSection>
      {isDesktopBuild && (
        <PreferenceSection
          title={isWindows ? 'flash_icon_when_notification_recieved' : 'bounce_icon_when_notification_recieved'}
        >
          <PreferenceSwitch name="flashIconChatMessage" label="for_a_chat_message" handlers={handlers} />
        </PreferenceSection>
      )}
      {(isMac || !isDesktopBuild) && (
        <PreferenceSection title="banner_and_action_center_options">
          <p className={styles.muted}>{translator.__(`modify_vuzirodez_messenger_notifications_${system}`)}</p>
          {isDesktopBuild && <NotificationPermissionRow />}
        </PreferenceSection>
      )}
      {isDesktopBuild && isWindows && <WindowsDelivery handlers={handlers} />}
    </>
  );
}
