import { EllipsisVertical } from 'lucide-react';
import { useState } from 'react';
import { ActionsDropdown } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { MenuEntry, MenuItemEntry } from './buildMessageMenu';
import { MessageMenuFlyout, MessageMenuItem } from './MessageMenuItem';

interface MessageMenuProps {
  entries: readonly MenuEntry[];
  onAction: (entry: MenuItemEntry) => void;
  onOpenChange: (isOpen: boolean) => void;
  testId?: string;
}

/** The "More Actions" button of a message and its menu. */
export function MessageMenu({ entries: offered, onAction, onOpenChange, testId }: MessageMenuProps) {
  // An open menu keeps its entries when the message changes, for example when somebody pins it. Otherwise, an entry
  // could change under the pointer.
  const [opened, setOpened] = useState<readonly MenuEntry[] | null>(null);
  const entries = opened ?? offered;
  const change = (isOpen: boolean) => {
    setOpened(isOpen ? offered : null);
    onOpenChange(isOpen);
  };
  if (!entries.some(({ type }) => type === 'item')) return null;
  return (
    <ActionsDropdown
      label={translator.__('more_action')}
      tooltip
      toggleContent={<Icon icon={EllipsisVertical} />}
      toggleProps={{ 'data-row-menu-toggle': true, 'data-testid': testId && `${testId}-toggle` }}
      menuTestId={testId}
      onOpenChange={change}
    >
      {entries.map((entry, place) => {
        // biome-ignore lint/suspicious/noArrayIndexKey: a separator has nothing else that identifies it
        if (entry.type === 'separator') return <DropdownDivider key={place} />;
        const Entry = entry.submenu ? MessageMenuFlyout : MessageMenuItem;
        return <Entry key={entry.action} entry={entry} onAction={onAction} />;
      })}
    </ActionsDropdown>
  );
}
