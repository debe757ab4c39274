import { Button, Menu } from '@mantine/core';
import { Fragment, type RefObject, useEffect, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { type DriveAction, driveItemActions } from '../panel/driveItemActions';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import styles from './DriveRowMenu.module.css';

export interface DriveRowMenuProps {
  model: DrivePanelModel;
  item: DriveItem;
  /** For a row of the list, which says whether its menu is open; without it the menu is the details pane's. */
  row?: { isOpen: boolean; isTabStop?: boolean; isBusy?: boolean; onToggle: (isOpen: boolean) => void };
}

/** The title bar moves the window, and would take the clicks. */
const edge = { top: 48, right: 8, bottom: 8, left: 8 };

type Entry = Omit<DriveAction, 'id'> & { id: DriveAction['id'] | 'details' };
const details: Entry = { id: 'details', icon: 'circle-info' };

interface EntriesProps extends DriveRowMenuProps {
  button: RefObject<HTMLElement | null>;
  onClose: () => void;
}

/** Made when the menu opens: a list has as many of them as it has rows. */
function OpenMenu({ model, item, row, button, onClose }: EntriesProps) {
  const menu = useRef<HTMLDivElement>(null);
  const { act, actionAccess, rowActionBusy } = model;
  const groups: Entry[][] = driveItemActions(item, actionAccess);
  const shown = (row ? [...groups, [details]] : groups.slice(1)).filter(({ length }) => length > 0);

  useEffect(() => {
    const focusFirst = () => menu.current?.querySelector<HTMLElement>('[data-menu-item]:enabled')?.focus();
    const frame = requestAnimationFrame(focusFirst);
    return () => cancelAnimationFrame(frame);
  }, []);
  /** Whoever has clicked elsewhere stays there. */
  const returnFocus = () => {
    const { activeElement } = document;
    if (activeElement === document.body || menu.current?.contains(activeElement)) button.current?.focus();
  };
  const close = () => {
    returnFocus();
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
      middlewares={{ flip: { padding: edge }, shift: { padding: edge, crossAxis: true } }}
    >
      <Menu.Target>
        <span className={styles.anchor} aria-hidden="true" />
      </Menu.Target>
      <Menu.Dropdown
        ref={menu}
        className={styles.menu}
        aria-label={driveText('more_actions')}
        data-drive-menu-items={row ? item.id : 'pane'}
        // Escape closes the menu, and nothing around it.
        onKeyDown={(event) => event.key === 'Escape' && event.stopPropagation()}
      >
        {shown.map((group, at) => (
          <Fragment key={group[0]?.id}>
            {at > 0 && <Menu.Divider />}
            {group.map(({ id, icon, disabled, danger }) => (
              <Menu.Item
                key={id}
                className={danger ? controls.danger : undefined}
                leftSection={<DriveIcon name={icon} size={16} />}
                disabled={disabled || rowActionBusy === item.id}
                onClick={onSingleClick(() => {
                  // What opens now gives the focus back to what has it, which must not be the entry.
                  button.current?.focus();
                  void act(item, id, row !== undefined);
                })}
              >
                <span className={controls.menuLabel}>{driveText(id)}</span>
              </Menu.Item>
            ))}
          </Fragment>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

/** All that can be done with an item. */
export function DriveRowMenu({ model, item, row }: DriveRowMenuProps) {
  const [isPaneOpen, setPaneOpen] = useState(false);
  const { isOpen, isTabStop = true, onToggle } = row ?? { isOpen: isPaneOpen, onToggle: setPaneOpen };
  const button = useRef<HTMLButtonElement>(null);
  /** A press on the button closes the menu before the click that comes of it. */
  const wasOpen = useRef(false);
  const label = driveText('more_actions');
  const toggle = {
    ref: button,
    title: label,
    'aria-haspopup': 'menu',
    'aria-expanded': isOpen,
    onMouseDown: () => {
      wasOpen.current = isOpen;
    },
    onClick: () => {
      onToggle(!wasOpen.current);
      wasOpen.current = false;
    },
  } as const;
  return (
    <span className={styles.place}>
      {row ? (
        <button
          {...toggle}
          type="button"
          className={controls.iconButton}
          data-drive-menu={item.id}
          aria-label={`${label} — ${item.name}`}
          tabIndex={isTabStop ? 0 : -1}
        >
          {row.isBusy ? <Spinner size={16} /> : <DriveIcon name="ellipsis" />}
        </button>
      ) : (
        <Button {...toggle} size="xs" variant="default" className={styles.paneButton} aria-label={label}>
          <DriveIcon name="ellipsis" size={16} />
        </Button>
      )}
      {isOpen && <OpenMenu {...{ model, item, row, button }} onClose={() => onToggle(false)} />}
    </span>
  );
}
