import { EllipsisVertical } from 'lucide-react';
import { useState } from 'react';
import { ActionsDropdown } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { MenuEntry, MenuItemEntry } from './buildMessageMenu';
import { MessageMenuItem } from './MessageMenuItem';

interface MessageMenuProps {
  entries: readonly MenuEntry[];
  onAction: (entry: MenuItemEntry) => void;
  onOpenChange: (isOpen: boolean) => void;
  testId?: string;
}

/** The button for all that can be done with a message. */
export function MessageMenu({ entries: offered, onAction, onOpenChange, testId }: MessageMenuProps) {
  // What the message offers changes when it has been sent, or pinned by somebody: never under the pointer.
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
      {entries.map((entry, place) =>
        entry.type === 'item' ? (
          <MessageMenuItem key={entry.action} entry={entry} onAction={onAction} />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has nothing else to be told by
          <DropdownDivider key={place} />
        ),
      )}
    </ActionsDropdown>
  );
}
