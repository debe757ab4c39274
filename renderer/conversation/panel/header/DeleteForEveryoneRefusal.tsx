/*
 * Shows a disabled delete entry with the reason below it as readable text, and adds a link to the
 * legal holds when the restriction's code is `legal_hold`.
 */
import { Menu } from '@mantine/core';
import { Trash2 } from 'lucide-react';
import { useId } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { Restriction } from '../../../server/chatAdapters/records';
import styles from './ConversationMenu.module.css';

interface DeleteForEveryoneRefusalProps extends Restriction {
  /**
   * Without this handler the link is left out, even for a legal hold.
   */
  onOpenLegalHolds?: () => void;
}

/** Replaces the menu entry that would delete the conversation, and explains why it can't be deleted. */
export function DeleteForEveryoneRefusal({ message, code, onOpenLegalHolds }: DeleteForEveryoneRefusalProps) {
  // Connects the disabled entry with the note, so that assistive technology can read out the
  // reason. A generated ID avoids clashes with other elements.
  const noteId = useId();
  return (
    <>
      <Menu.Item disabled title={message} aria-describedby={noteId} leftSection={<Icon icon={Trash2} />}>
        <span className={controls.menuLabel}>{translator.__('chat_delete_for_everyone')}</span>
      </Menu.Item>
      <p id={noteId} className={styles.note} dir="auto">
        {message}
      </p>
      {code === 'legal_hold' && onOpenLegalHolds && (
        <Menu.Item className={styles.noteLink} onClick={onOpenLegalHolds}>
          {translator.__('chat_open_legal_holds')}
        </Menu.Item>
      )}
    </>
  );
}
