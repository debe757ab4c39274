import { ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { MenuItemEntry } from './buildMessageMenu';
import { InlineSubmenu } from './InlineSubmenu';
import { menuIconOf } from './menuIcons';
import { messageMenuTestId } from './messageMenuTestId';

interface MessageMenuItemProps {
  entry: MenuItemEntry;
  onAction: (entry: MenuItemEntry) => void;
}

/** An entry of a message's menu, with its submenu if there is one. */
export function MessageMenuItem({ entry, onAction }: MessageMenuItemProps) {
  const { labelKey, submenu, disabled, danger } = entry;
  const glyph = menuIconOf(entry);
  const icon = glyph && <Icon icon={glyph} />;
  const label = translator.__(labelKey);
  if (submenu) {
    return (
      <InlineSubmenu label={label} icon={icon}>
        {submenu.map((choice) => (
          <MessageMenuItem key={choice.labelKey} entry={choice} onAction={onAction} />
        ))}
      </InlineSubmenu>
    );
  }
  return (
    <ActionsDropdownItem
      icon={icon}
      label={label}
      disabled={disabled}
      danger={danger}
      testId={messageMenuTestId(entry)}
      onClick={() => onAction(entry)}
    />
  );
}
