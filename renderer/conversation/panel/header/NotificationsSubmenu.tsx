/*
 * Draws the submenu for the notification level and the mute of a conversation. It keeps no state:
 * the level, the mute and the busy flag come in as props, and each choice goes back through a
 * callback. The lower part shows either the mute durations or a single entry that ends the mute,
 * depending on `isMuted`.
 */
import { Menu } from '@mantine/core';
import { Bell, BellOff, Clock } from 'lucide-react';
import { ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import controls from '../../../foundation/controls/controls.module.css';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { notifyLevelOptions } from '../../../people/status/statusChoices';
import { mutedLabel } from '../../../people/status/statusLabels';
import type { Chat, NotifyLevel } from '../../../server/chatAdapters/records';
import { InlineSubmenu } from '../../menu/InlineSubmenu';
import styles from './ConversationMenu.module.css';
import { MenuRadioButton } from './menuItems';
import { MUTE_DURATIONS, type MuteDuration } from './muteConversation';

interface NotificationsSubmenuProps extends Pick<Chat, 'muteEndTime'> {
  /**
   * When null, no level is checked.
   */
  level: NotifyLevel | null;
  /**
   * Only adds a suffix to the label of the matching level. Which level is checked depends on
   * `level` alone.
   */
  defaultLevel: NotifyLevel | null;
  isMuted: boolean;
  /** True while the notification level is being saved. */
  isBusy: boolean;
  onLevel: (level: NotifyLevel) => void;
  /**
   * Receives the whole duration instead of an end time, so that the caller can calculate the end
   * from the moment of the click.
   */
  onMute: (duration: MuteDuration) => void;
  onUnmute: () => void;
}

/**
 * Turns '24 hours' into `menu-mute-24-hours`. Tests that look up these IDs depend on the values of
 * `MUTE_DURATIONS`, not on the translated labels.
 */
const testIdOf = (value: string) => `menu-mute-${value.toLowerCase().replace(/\s+/g, '-')}`;

function MuteChoices({ onMute }: Pick<NotificationsSubmenuProps, 'onMute'>) {
  return (
    <InlineSubmenu label={translator.__('chat_mute_for')} icon={<Icon icon={Clock} />} placement="inline">
      {MUTE_DURATIONS.map((duration) => (
        <ActionsDropdownItem
          key={duration.value}
          label={translator.__(duration.labelKey)}
          testId={testIdOf(duration.value)}
          onClick={() => onMute(duration)}
        />
      ))}
      <p className={styles.note}>{translator.__('chat_mute_note')}</p>
    </InlineSubmenu>
  );
}

function UnmuteItem({ muteEndTime, onUnmute }: Pick<NotificationsSubmenuProps, 'muteEndTime' | 'onUnmute'>) {
  // Used in the visible text and in the `aria-label`. The latter replaces the visible text for
  // screen readers, so it has to repeat the state.
  const state = mutedLabel(muteEndTime);
  return (
    <Menu.Item
      title={translator.__('chat_mute_hint')}
      aria-label={`${state} — ${translator.__('chat_unmute_this_conversation')}`}
      leftSection={<Icon icon={BellOff} />}
      onClick={onUnmute}
    >
      <span className={controls.menuLabel}>{`${state} — ${translator.__('chat_unmute')}`}</span>
    </Menu.Item>
  );
}

export function NotificationsSubmenu(props: NotificationsSubmenuProps) {
  // `isBusy` disables just the level buttons; muting and unmuting stay available while a level is
  // being saved.
  const { level, defaultLevel, isMuted, isBusy, onLevel } = props;
  return (
    <InlineSubmenu label={translator.__('chat_notifications_menu')} icon={<Icon icon={Bell} />}>
      {notifyLevelOptions.map((option) => {
        const label = translator.__(option.labelKey);
        return (
          <MenuRadioButton
            key={option.level}
            icon={option.icon}
            label={option.level === defaultLevel ? `${label} ${translator.__('chat_notify_default')}` : label}
            title={translator.__(option.hintKey)}
            checked={option.level === level}
            disabled={isBusy}
            onClick={() => onLevel(option.level)}
          />
        );
      })}
      <DropdownDivider />
      {isMuted ? <UnmuteItem {...props} /> : <MuteChoices {...props} />}
    </InlineSubmenu>
  );
}
