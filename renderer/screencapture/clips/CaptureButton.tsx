/*
 * Draws a split button: the main part starts a video recording, and the arrow opens a menu with
 * all capture commands. The parent supplies the commands and the state; `rowGroups` joins each
 * command with its icon, label and shortcut, and the component turns the groups into menu entries.
 * `busy` disables the main button and every entry. A running recording disables only the main
 * button and the exclusive entries, so that the user can still take ordinary screenshots during a
 * recording.
 */
import { Button, Menu } from '@mantine/core';
import {
  AppWindow,
  ChevronDown,
  ClipboardPaste,
  type LucideIcon,
  MonitorUp,
  Mouse,
  ScrollText,
  SquareDashed,
  Video,
} from 'lucide-react';
import { formatAcceleratorLabel } from '../../../common/accelerators';
import type { ShortcutBindings } from '../../../common/shortcutDefinitions';
import { ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { LazyMenu } from '../../foundation/controls/LazyMenu';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import styles from './ClipsPanel.module.css';

export interface CaptureCommands {
  recordVideo: () => void;
  captureArea: () => void;
  openWindowPicker: () => void;
  captureFullScreen: () => void;
  captureScrollingRegion: () => void;
  captureScrollingWindow: () => void;
  paste: () => void;
}

interface CaptureButtonProps {
  shortcuts: ShortcutBindings;
  busy: boolean;
  isRecording: boolean;
  commands: CaptureCommands;
}

interface Row {
  icon: LucideIcon;
  /**
   * Translation key. It is also the React key of the entry, so two rows must not share it.
   */
  label: string;
  /**
   * Id of a shortcut in `ShortcutBindings`, not the key combination itself. Without it, the entry
   * shows no hint.
   */
  shortcut?: string;
  /** True for a command that is disabled during a recording. */
  isExclusive?: boolean;
  run: () => void;
}

/**
 * Each inner array is a group of the menu, in the order of display. The component puts a divider
 * before each group except the first. The scrolling captures and the video recording are
 * exclusive.
 */
const rowGroups = (commands: CaptureCommands): Row[][] => [
  [
    {
      icon: SquareDashed,
      label: 'clips_capture_region',
      shortcut: 'clips.captureRegion',
      run: commands.captureArea,
    },
    {
      icon: AppWindow,
      label: 'clips_capture_window',
      shortcut: 'clips.captureWindow',
      run: commands.openWindowPicker,
    },
    {
      icon: MonitorUp,
      label: 'clips_capture_full_screen',
      shortcut: 'clips.captureScreen',
      run: commands.captureFullScreen,
    },
  ],
  [
    { icon: Mouse, label: 'clips_capture_scroll_region', isExclusive: true, run: commands.captureScrollingRegion },
    { icon: ScrollText, label: 'clips_capture_scroll_window', isExclusive: true, run: commands.captureScrollingWindow },
  ],
  [
    {
      icon: Video,
      label: 'clips_capture_video',
      shortcut: 'clips.captureVideo',
      isExclusive: true,
      run: commands.recordVideo,
    },
  ],
  [{ icon: ClipboardPaste, label: 'clips_paste_from_clipboard', run: commands.paste }],
];

export function CaptureButton({ shortcuts, busy, isRecording, commands }: CaptureButtonProps) {
  // Looks up the current binding at each render, so a changed shortcut appears in both the tooltip
  // and the menu.
  const keysOf = (id?: string) => (id ? formatAcceleratorLabel(shortcuts[id]) : '');
  const more = translator.__('recorder_record_more');
  // If the shortcut has no label, `filter` removes the empty text, and the tooltip doesn't end
  // with a space.
  const recordTip = [translator.__('clips_capture_video'), keysOf('clips.captureVideo')].filter(Boolean).join(' ');
  return (
    <div className={styles.split}>
      <Button
        size="xs"
        leftSection={<Icon icon={Video} />}
        title={recordTip}
        disabled={busy || isRecording}
        // Ignores the second click of a double click, which would close the settings dialog of the recording and open
        // it again.
        onClick={onSingleClick(commands.recordVideo)}
      >
        {translator.__('recorder_record')}
      </Button>
      <LazyMenu
        position="bottom-end"
        button={
          <Button size="xs" aria-label={more} title={more} className={styles.splitMore}>
            <Icon icon={ChevronDown} />
          </Button>
        }
      >
        <Menu.Dropdown>
          {rowGroups(commands).map((rows, place) => [
            place > 0 && <DropdownDivider key={`before ${rows[0]?.label}`} />,
            ...rows.map(({ icon, label, shortcut, isExclusive, run }) => (
              <ActionsDropdownItem
                key={label}
                icon={<Icon icon={icon} />}
                label={translator.__(label)}
                hint={keysOf(shortcut)}
                disabled={busy || (isExclusive && isRecording)}
                onClick={run}
              />
            )),
          ])}
        </Menu.Dropdown>
      </LazyMenu>
    </div>
  );
}
