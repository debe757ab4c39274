import { Menu } from '@mantine/core';
import { Minus } from 'lucide-react';
import { createContext, type RefObject, use, useRef, useState } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { focusAfterRowRemoval } from '../../cards/focusAfterRowRemoval';
import { OpenDriveMenu, useMenuToggle } from '../../list/OpenDriveMenu';
import { DriveIcon } from '../../text/DriveIcon';
import { driveText } from '../../text/driveText';
import type { TidyReviewGroup } from '../tidyReview';
import type { TidyTarget } from '../tidyState';
import styles from './DriveTidyView.module.css';
import { tidyFolderText } from './tidyTexts';

/**
 * The folders to which a file can be moved. Only open menus read this context. Otherwise, a change of the folders would
 * render all rows again.
 */
export const TidyDestinations = createContext<readonly TidyReviewGroup[]>([]);

export interface TidyMoveCommands {
  onSend: (fileId: string, target: TidyTarget) => void;
  onChooseFolder: (file: { id: string; name: string }) => void;
}

interface DriveTidyMoveMenuProps extends TidyMoveCommands {
  id: string;
  name: string;
  /** Key of the group in which the file is listed. Undefined for a file that stays in its current folder. */
  currentKey?: string;
  disabled: boolean;
}

const targetOf = ({ key, picked, folderId, name, path }: TidyReviewGroup): TidyTarget =>
  picked && folderId ? { kind: 'folder', id: folderId, name, path } : { kind: 'group', key };

type EntriesProps = Omit<DriveTidyMoveMenuProps, 'disabled' | 'onSend'> & { onSend: (target: TidyTarget) => void };

function Entries({ id, name, currentKey, onSend, onChooseFolder }: EntriesProps) {
  const groups = use(TidyDestinations).filter(({ key }) => key !== currentKey);
  return (
    <>
      <Menu.Label>{driveText('tidy_send_header')}</Menu.Label>
      {groups.map((group) => (
        <Menu.Item
          key={group.key}
          leftSection={<DriveIcon name={group.kind === 'new' ? 'folder-plus' : 'folder'} size={16} />}
          onClick={onSingleClick(() => onSend(targetOf(group)))}
        >
          <span className={styles.destination} dir="auto">
            {tidyFolderText(group.name)}
          </span>
        </Menu.Item>
      ))}
      <Menu.Item
        leftSection={<DriveIcon name="folder-open" size={16} />}
        onClick={onSingleClick(() => onChooseFolder({ id, name }))}
      >
        {driveText('tidy_choose_folder')}
      </Menu.Item>
      {currentKey !== undefined && (
        <>
          <Menu.Divider />
          <Menu.Item
            leftSection={<Icon icon={Minus} size={16} />}
            onClick={onSingleClick(() => onSend({ kind: 'left' }))}
          >
            {driveText('tidy_leave')}
          </Menu.Item>
        </>
      )}
    </>
  );
}

interface OpenMenuProps extends Omit<DriveTidyMoveMenuProps, 'disabled'> {
  toggle: RefObject<HTMLButtonElement | null>;
  onClose: () => void;
}

function OpenMenu({ toggle, onClose, onSend, onChooseFolder, ...file }: OpenMenuProps) {
  const send = (target: TidyTarget) => {
    const button = toggle.current;
    // The row disappears, because the file moves to another folder. So the next row gets the keyboard focus.
    if (button) void focusAfterRowRemoval(button);
    onSend(file.id, target);
  };
  const chooseFolder: TidyMoveCommands['onChooseFolder'] = (chosen) => {
    // The menu item is about to disappear, so the menu's button gets the keyboard focus. The folder dialog returns the
    // focus to this button when it closes.
    toggle.current?.focus();
    onChooseFolder(chosen);
  };
  return (
    <OpenDriveMenu
      button={toggle}
      label={driveText('tidy_send_header')}
      className={styles.destinations}
      onClose={onClose}
    >
      <Entries {...file} onSend={send} onChooseFolder={chooseFolder} />
    </OpenDriveMenu>
  );
}

export function DriveTidyMoveMenu({ disabled, ...file }: DriveTidyMoveMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const toggle = useRef<HTMLButtonElement>(null);
  const pressing = useMenuToggle(isOpen, setOpen);
  return (
    <span className={styles.place}>
      <button
        {...pressing}
        ref={toggle}
        type="button"
        className={controls.iconButton}
        data-tidy-send={file.id}
        title={driveText('tidy_send_header')}
        aria-label={translateFormat('drive_tidy_send', { name: file.name })}
        disabled={disabled}
      >
        <DriveIcon name="folder-arrow-up" />
      </button>
      {isOpen && <OpenMenu {...file} toggle={toggle} onClose={() => setOpen(false)} />}
    </span>
  );
}
