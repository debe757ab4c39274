import { Menu } from '@mantine/core';
import { Minus } from 'lucide-react';
import { createContext, type RefObject, use, useEffect, useRef, useState } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { focusAfterRowRemoval } from '../../cards/focusAfterRowRemoval';
import { DriveIcon } from '../../text/DriveIcon';
import { driveText } from '../../text/driveText';
import type { TidyReviewGroup } from '../tidyReview';
import type { TidyTarget } from '../tidyState';
import styles from './DriveTidyView.module.css';
import { tidyFolderText } from './tidyTexts';

/** The folders that a file can be sent to. A menu reads them when it opens: a change of them draws no row anew. */
export const TidyDestinations = createContext<readonly TidyReviewGroup[]>([]);

export interface TidyMoveCommands {
  onSend: (fileId: string, target: TidyTarget) => void;
  onChooseFolder: (file: { id: string; name: string }) => void;
}

interface DriveTidyMoveMenuProps extends TidyMoveCommands {
  id: string;
  name: string;
  /** The group that the file is in; none for one that stays. */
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

/** Made when it opens: the toolkit's menus are dear, and there are as many of them as files. */
function OpenMenu({ toggle, onClose, onSend, onChooseFolder, ...file }: OpenMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const frame = requestAnimationFrame(() => menu.current?.querySelector<HTMLElement>('[data-menu-item]')?.focus());
    return () => cancelAnimationFrame(frame);
  }, []);
  const send = (target: TidyTarget) => {
    const button = toggle.current;
    // The row goes elsewhere: the next one takes the focus.
    if (button) void focusAfterRowRemoval(button);
    onSend(file.id, target);
  };
  const chooseFolder: TidyMoveCommands['onChooseFolder'] = (chosen) => {
    // The dialog gives the focus back to what has it, which must not be the entry.
    toggle.current?.focus();
    onChooseFolder(chosen);
  };
  const close = () => {
    const { activeElement } = document;
    // Whoever has clicked elsewhere stays there.
    if (activeElement === document.body || menu.current?.contains(activeElement)) toggle.current?.focus();
    onClose();
  };
  return (
    <Menu
      opened
      onClose={close}
      position="bottom-end"
      returnFocus={false}
      // The key that opens it is not one outside of it.
      clickOutsideEvents={['mousedown', 'touchstart']}
      transitionProps={{ duration: 0 }}
    >
      <Menu.Target>
        <span className={styles.anchor} aria-hidden="true" />
      </Menu.Target>
      <Menu.Dropdown ref={menu} className={styles.destinations} aria-label={driveText('tidy_send_header')}>
        <Entries {...file} onSend={send} onChooseFolder={chooseFolder} />
      </Menu.Dropdown>
    </Menu>
  );
}

/** Sends a file elsewhere than the proposal does. */
export function DriveTidyMoveMenu({ disabled, ...file }: DriveTidyMoveMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const toggle = useRef<HTMLButtonElement>(null);
  /** A press on the button closes the menu before the click that comes of it. */
  const wasOpen = useRef(false);
  return (
    <span className={styles.place}>
      <button
        ref={toggle}
        type="button"
        className={controls.iconButton}
        data-tidy-send={file.id}
        title={driveText('tidy_send_header')}
        aria-label={translateFormat('drive_tidy_send', { name: file.name })}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        disabled={disabled}
        onMouseDown={() => {
          wasOpen.current = isOpen;
        }}
        onClick={() => {
          setOpen(!wasOpen.current);
          wasOpen.current = false;
        }}
      >
        <DriveIcon name="folder-arrow-up" />
      </button>
      {isOpen && <OpenMenu {...file} toggle={toggle} onClose={() => setOpen(false)} />}
    </span>
  );
}
