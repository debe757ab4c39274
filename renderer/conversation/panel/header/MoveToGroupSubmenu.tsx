/*
 * Lists the available groups as radio buttons, with a choice for no group at the top and an entry
 * for creating a group at the bottom.
 */
import { Folder, FolderPlus } from 'lucide-react';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { InlineSubmenu } from '../../menu/InlineSubmenu';
import { IconMenuItem, MenuRadioButton } from './menuItems';

interface MoveToGroupSubmenuProps {
  groups: readonly { id: number; name: string }[];
  currentId: number | null;
  /** `groupId` is null when the user removes the conversation from its group. */
  onMove: (groupId: number | null) => void;
  onNewGroup: () => void;
}

export function MoveToGroupSubmenu({ groups, currentId, onMove, onNewGroup }: MoveToGroupSubmenuProps) {
  // The added choice has the ID null, so it is the checked one when `currentId` is null. With
  // groups 3 and 4 and a `currentId` of 4, the IDs are null, 3 and 4, and the last is checked.
  const choices = [{ id: null, name: translator.__('chat_room_group_none') }, ...groups];
  return (
    <InlineSubmenu label={translator.__('chat_move_to_group')} icon={<Icon icon={Folder} />}>
      {choices.map(({ id, name }) => (
        <MenuRadioButton key={id} label={name} checked={id === currentId} onClick={() => onMove(id)} />
      ))}
      <DropdownDivider />
      <IconMenuItem icon={FolderPlus} labelKey="chat_room_group_new" onClick={onNewGroup} />
    </InlineSubmenu>
  );
}
