/*
 * Draws the menu of one chat group, with items to rename, move and delete it. Each item dispatches
 * an action that carries the group's ID, and the menu keeps no state of its own. Renaming and
 * deleting go through the dialog thunks, while a move is dispatched directly with its direction.
 */
import { ArrowDown, ArrowUp, Pen, Trash2 } from 'lucide-react';
import { useDispatch } from 'react-redux';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './RoomGroupMenu.module.css';
import { openDeleteRoomGroupDialog, openRenameRoomGroupDialog } from './roomGroupDialogThunks';
import { moveRoomGroup } from './roomGroupThunks';

interface RoomGroupMenuProps {
  id: number;
  /**
   * Used only in the menu's label. The actions identify the group by `id`, so two groups with the
   * same name don't get mixed up.
   */
  name: string;
  /**
   * Hides "move up", as `isLast` hides "move down". A single group is both first and last, so its
   * menu offers only renaming and deleting.
   */
  isFirst: boolean;
  isLast: boolean;
}

export function RoomGroupMenu({ id, name, isFirst, isLast }: RoomGroupMenuProps) {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <ActionsDropdown
      label={fillTemplate('chat_room_group_menu_label', { name })}
      toggleClassName={styles.toggle}
      tooltip
    >
      <ActionsDropdownItem
        icon={<Icon icon={Pen} size={16} />}
        label={translator.__('chat_room_group_rename')}
        onClick={() => dispatch(openRenameRoomGroupDialog(id))}
      />
      {!isFirst && (
        <ActionsDropdownItem
          icon={<Icon icon={ArrowUp} size={16} />}
          label={translator.__('chat_room_group_move_up')}
          onClick={() => dispatch(moveRoomGroup(id, 'up'))}
        />
      )}
      {!isLast && (
        <ActionsDropdownItem
          icon={<Icon icon={ArrowDown} size={16} />}
          label={translator.__('chat_room_group_move_down')}
          onClick={() => dispatch(moveRoomGroup(id, 'down'))}
        />
      )}
      <DropdownDivider />
      <ActionsDropdownItem
        danger
        icon={<Icon icon={Trash2} size={16} />}
        label={translator.__('chat_room_group_delete')}
        onClick={() => dispatch(openDeleteRoomGroupDialog(id))}
      />
    </ActionsDropdown>
  );
}
