/*
 * Turns the plain data of menu entries into drawn ones, translating the label and looking up the
 * icon. A simple entry hands its whole data object to `onAction` when clicked. An entry with a
 * submenu only opens it; its choices are simple entries again, so the caller receives the chosen
 * one, including its preset, and not the parent.
 */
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

function iconOf(entry: MenuItemEntry) {
  const glyph = menuIconOf(entry);
  return glyph && <Icon icon={glyph} />;
}

export function MessageMenuItem({ entry, onAction }: MessageMenuItemProps) {
  const { labelKey, disabled, danger } = entry;
  return (
    <ActionsDropdownItem
      icon={iconOf(entry)}
      label={translator.__(labelKey)}
      disabled={disabled}
      danger={danger}
      testId={messageMenuTestId(entry)}
      onClick={() => onAction(entry)}
    />
  );
}

/** An entry that opens a submenu, for example with the times of a reminder. */
export function MessageMenuFlyout({ entry, onAction }: MessageMenuItemProps) {
  // The choices are keyed by label because the reminder presets all share the action `remind`,
  // which would give duplicate keys.
  return (
    <InlineSubmenu label={translator.__(entry.labelKey)} icon={iconOf(entry)}>
      {entry.submenu?.map((choice) => (
        <MessageMenuItem key={choice.labelKey} entry={choice} onAction={onAction} />
      ))}
    </InlineSubmenu>
  );
}
