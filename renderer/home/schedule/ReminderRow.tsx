/*
 * Shows one reminder with its time and text, a snooze menu and a button to mark it as done. The
 * row changes nothing itself: it passes the whole `item` to `actions`, together with the chosen
 * preset if there is one. Whether the reminder was delivered decides both the wording of the time
 * and whether Done stays usable while snoozing is held back.
 */
import { Button, Menu } from '@mantine/core';
import { Bell, ChevronDown } from 'lucide-react';
import { remindPresets } from '../../conversation/menu/remindPresets';
import { Icon } from '../../foundation/controls/Icon';
import { LazyMenu } from '../../foundation/controls/LazyMenu';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { ReminderActions } from '../actions/todayActions';
import { formatClockTime } from '../rules/dayEvents';
import type { TodayReminderEntry } from '../todayModel';
import styles from './schedule.module.css';

interface ReminderRowProps {
  item: TodayReminderEntry;
  zone: string;
  online: boolean;
  busy: boolean;
  actions: ReminderActions;
}

/** A reminder for today, either delivered or still to come. */
export function ReminderRow({ item, zone, online, busy, actions }: ReminderRowProps) {
  // Stands alone for a reminder still to come, and is set into a translated phrase for one that
  // was delivered.
  const time = formatClockTime(item.at, zone);
  // Disables the snooze button in either case, but Done only for a reminder not yet delivered.
  // Offline, a delivered reminder thus has Snooze disabled and Done enabled, while one still to
  // come has both disabled. The same goes for `busy` while online. Opening the reminder by its
  // text isn't held back.
  const isHeld = !online || busy;
  return (
    <div className={styles.row}>
      <span className={styles.time}>{item.delivered ? translateFormat('home_reminder_reminded', { time }) : time}</span>
      <div className={styles.text}>
        <p>
          <Icon icon={Bell} size={13} /> {translator.__('home_reminder')}
        </p>
        <button type="button" className={styles.title} data-row-title onClick={() => actions.onOpen(item)}>
          {item.text}
        </button>
        <div className={styles.buttons}>
          <LazyMenu
            position="bottom-end"
            button={
              <Button
                size="compact-sm"
                fz="xs"
                variant="default"
                disabled={isHeld}
                rightSection={<Icon icon={ChevronDown} size={14} />}
              >
                {translator.__('home_reminder_snooze')}
              </Button>
            }
          >
            <Menu.Dropdown>
              {remindPresets.map(({ preset, labelKey }) => (
                <Menu.Item key={preset} onClick={() => actions.onSnooze(item, preset)}>
                  {translator.__(labelKey)}
                </Menu.Item>
              ))}
              <Menu.Item onClick={() => actions.onSnoozeCustom(item)}>
                {translator.__('chat_remind_pick_time')}
              </Menu.Item>
            </Menu.Dropdown>
          </LazyMenu>
          <Button
            size="compact-sm"
            fz="xs"
            variant="default"
            // Marking a delivered reminder as done only hides it on this device, so the button also works offline.
            disabled={isHeld && !item.delivered}
            onClick={() => actions.onDone(item)}
          >
            {translator.__('home_reminder_done')}
          </Button>
        </div>
      </div>
    </div>
  );
}
