/*
 * Shows the button for an item's further actions and, while it is open, the menu itself. The same
 * component serves a row of the list and the details pane; whether `row` is set decides who holds
 * the open state, which button is drawn and which actions are offered. A click on the button goes
 * through `useMenuToggle` to `onToggle`, which mounts `OpenMenu`. Choosing an entry moves the
 * focus back to the button and then hands the action to the model.
 */
import { Button, Menu } from '@mantine/core';
import { Fragment, type RefObject, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { type DriveAction, driveItemActions } from '../panel/driveItemActions';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import styles from './DriveRowMenu.module.css';
import { OpenDriveMenu, useMenuToggle } from './OpenDriveMenu';

interface DriveRowMenuProps {
  model: DrivePanelModel;
  item: DriveItem;
  /** Set when the menu belongs to a row of the list. Undefined in the details pane. */
  row?: { isOpen: boolean; isTabStop?: boolean; isBusy?: boolean; onToggle: (isOpen: boolean) => void };
}

/**
 * `details` is added here for rows, so its id is allowed besides those of `DriveAction`.
 */
type Entry = Omit<DriveAction, 'id'> & { id: DriveAction['id'] | 'details' };
const details: Entry = { id: 'details', icon: 'circle-info' };

interface EntriesProps extends DriveRowMenuProps {
  button: RefObject<HTMLElement | null>;
  onClose: () => void;
}

function OpenMenu({ model, item, row, button, onClose }: EntriesProps) {
  const { act, actionAccess, rowActionBusy } = model;
  const groups: Entry[][] = driveItemActions(item, actionAccess);
  // The pane leaves out the first group and the entry for the details, which it already shows.
  // Empty groups are removed after that, so that no divider stands without entries and `group[0]`
  // exists for the key. For example, groups of 2, 0 and 1 entries become 2, 1 and 1 in a row, but
  // a single group of 1 in the pane.
  const shown = (row ? [...groups, [details]] : groups.slice(1)).filter(({ length }) => length > 0);
  return (
    <OpenDriveMenu
      button={button}
      label={driveText('more_actions')}
      className={styles.menu}
      about={row ? item.id : 'pane'}
      onClose={onClose}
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
                // The action may open a dialog. When the dialog closes, the keyboard focus must return to the menu's
                // button, because the menu item no longer exists.
                button.current?.focus();
                // The last argument tells the model whether the action was chosen in a row (true)
                // or in the details pane (false).
                void act(item, id, row !== undefined);
              })}
            >
              <span className={controls.menuLabel}>{driveText(id)}</span>
            </Menu.Item>
          ))}
        </Fragment>
      ))}
    </OpenDriveMenu>
  );
}

export function DriveRowMenu({ model, item, row }: DriveRowMenuProps) {
  // Used only in the details pane. It is still called for rows, because React needs the same hooks
  // in each render.
  const [isPaneOpen, setPaneOpen] = useState(false);
  // A row's open state belongs to its parent, which can thus keep a single menu open in the whole
  // list.
  const { isOpen, isTabStop = true, onToggle } = row ?? { isOpen: isPaneOpen, onToggle: setPaneOpen };
  const button = useRef<HTMLButtonElement>(null);
  const label = driveText('more_actions');
  // The ref is shared with `OpenMenu`, which focuses this button when an entry is chosen or the
  // menu closes.
  const toggle = { ...useMenuToggle(isOpen, onToggle), ref: button, title: label };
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
      {isOpen && <OpenMenu model={model} item={item} row={row} button={button} onClose={() => onToggle(false)} />}
    </span>
  );
}
