/*
 * Draws the actions in a note's header in one of two forms. A note in the trash only gets a label
 * and a button for restoring it. Other notes get a menu and, where they apply, buttons for sending
 * and sharing. The menu's entries arrive as data from `headerMenuItems` and `leavingMenuItems`,
 * and `HeaderEntry` turns each into a choice or a plain item.
 */
import { Button, Menu } from '@mantine/core';
import { ArchiveRestore, MessageSquareShare, Share2 } from 'lucide-react';
import { ActionsDropdown } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { MenuChoice } from '../../foundation/controls/MenuChoice';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { NotepadMeeting } from '../records/meetingRecords';
import {
  type HeaderActions,
  type HeaderMenuItem,
  headerMenuItems,
  isAiNote,
  isCompleted,
  leavingMenuItems,
} from './headerMenuItems';
import styles from './MeetingHeaderActions.module.css';
import { offlineHint } from './offlineHint';

function HeaderEntry({ item }: { item: HeaderMenuItem }) {
  const { key, label, icon, title, danger, isBusy, checked, onSelect } = item;
  // An item without a callback counts as disabled even if it isn't marked so. As the plain item
  // below is disabled only through attributes, its click handler has to be left out as well.
  const disabled = item.disabled || !onSelect;
  // The spinner has the size of the icon it replaces, so the label doesn't move when work starts.
  const mark = isBusy ? <Spinner size={16} /> : <Icon icon={icon} size={16} />;
  const testId = `notepad-header-${key}`;
  // Compares with undefined because false is meaningful: it marks a choice that is currently off,
  // while undefined marks an item that can't be checked.
  if (checked !== undefined)
    return <MenuChoice label={label} icon={mark} isOn={checked} testId={testId} onClick={onSelect} />;
  return (
    <Menu.Item
      className={danger ? controls.danger : undefined}
      leftSection={mark}
      // Not `disabled`, so that the item can still be focused and its tooltip explains the reason.
      aria-disabled={disabled || undefined}
      data-disabled={disabled || undefined}
      closeMenuOnClick={!disabled}
      title={title}
      data-testid={testId}
      onClick={disabled ? undefined : onSingleClick(onSelect)}
    >
      <span className={controls.menuLabel}>{label}</span>
    </Menu.Item>
  );
}

export function MeetingHeaderActions({ meeting, ...actions }: { meeting: NotepadMeeting } & HeaderActions) {
  // These defaults apply only to the local variables. `actions` is passed on to the menu functions
  // as it came, so they still see undefined where a flag was left out.
  const { canShare = true, isOnline = true, onSendToChat, onShare, onRestore } = actions;
  if (meeting.deleted_at)
    return (
      <div className={styles.actions}>
        <span className={styles.inTrash}>{translator.__('ai_notepad_in_trash')}</span>
        <Button
          size="xs"
          variant="default"
          leftSection={<Icon icon={ArchiveRestore} size={14} />}
          disabled={!onRestore}
          onClick={onRestore && onSingleClick(onRestore)}
        >
          {translator.__('ai_notepad_restore')}
        </Button>
      </div>
    );
  // Decides two things: other notes have no send button, and they can be shared without being
  // completed. An AI note that is still being processed shows the send button, but disabled.
  const isAi = isAiNote(meeting);
  // Computed before drawing, because the divider is needed only if at least one item follows it.
  const leaving = leavingMenuItems(actions);
  // Replaces the label as tooltip while offline. The tooltip sits on a span around each button,
  // since a disabled button may not react to the pointer.
  const hint = offlineHint(isOnline);
  const sendLabel = translator.__('ai_notepad_send_to_chat');
  const shareLabel = translator.__('ai_notepad_share');
  return (
    <div className={styles.actions}>
      {isAi && (
        <span title={hint ?? sendLabel}>
          <Button
            size="xs"
            variant="default"
            className={styles.button}
            aria-label={sendLabel}
            leftSection={<Icon icon={MessageSquareShare} size={14} />}
            disabled={!isCompleted(meeting) || !onSendToChat || !isOnline}
            data-testid="notepad-send-to-chat"
            onClick={onSendToChat}
          >
            <span className={styles.words}>{sendLabel}</span>
          </Button>
        </span>
      )}
      {canShare && (
        <span title={hint ?? shareLabel}>
          <Button
            size="xs"
            variant="default"
            className={styles.button}
            aria-label={shareLabel}
            leftSection={<Icon icon={Share2} size={14} />}
            disabled={(isAi && !isCompleted(meeting)) || !onShare || !isOnline}
            aria-haspopup="dialog"
            data-testid="notepad-share-button"
            onClick={onShare}
          >
            <span className={styles.words}>{shareLabel}</span>
          </Button>
        </span>
      )}
      <ActionsDropdown label={translator.__('ai_notepad_more_actions')} menuTestId="notepad-header-menu">
        {!isOnline && <Menu.Label>{translator.__('ai_notepad_offline_menu_note')}</Menu.Label>}
        {headerMenuItems(meeting, actions).map((item) => (
          <HeaderEntry key={item.key} item={item} />
        ))}
        {leaving.length > 0 && <Menu.Divider />}
        {leaving.map((item) => (
          <HeaderEntry key={item.key} item={item} />
        ))}
      </ActionsDropdown>
    </div>
  );
}
