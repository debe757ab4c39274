import { Button, Checkbox } from '@mantine/core';
import { Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { showToast } from '../../../foundation/utils/showToast';
import type { Chat } from '../../../server/chatAdapters/records';
import styles from './notices.module.css';

interface DeleteSelectionBarProps {
  chat: Pick<Chat, 'id' | 'isDeleteMsgsUIOn'>;
  updateChat: (chat: Pick<Chat, 'id' | 'isDeleteMsgsUIOn'>) => void;
  openDeleteMessagesDialog: (messageIds: string[]) => void;
}

/** The boxes that the rows show while messages are chosen. */
const boxes = () => [...document.querySelectorAll<HTMLInputElement>('input[name="checkbox_messsages"]')];

export function DeleteSelectionBar({ chat, updateChat, openDeleteMessagesDialog }: DeleteSelectionBarProps) {
  const [isAll, setAll] = useState(false);
  if (!chat.isDeleteMsgsUIOn) return null;
  const selectAll = (isChecked: boolean) => {
    const all = boxes();
    for (const box of all) box.checked = isChecked;
    setAll(isChecked && all.length > 0);
  };
  const deleteSelected = () => {
    const chosen = boxes().filter(({ checked }) => checked);
    if (chosen.length === 0) showToast('please_select_messages_to_delete_!!', 'error');
    else openDeleteMessagesDialog(chosen.map(({ id }) => id.replace('checkbox', '')));
  };
  return (
    <div className={styles.selection}>
      <Checkbox
        label={translator.__('select_all')}
        checked={isAll}
        onChange={(event) => selectAll(event.currentTarget.checked)}
      />
      <Button
        size="compact-sm"
        variant="default"
        leftSection={<Icon icon={Trash2} size={16} />}
        onClick={deleteSelected}
      >
        {translator.__('delete_selected')}
      </Button>
      <Button
        size="compact-sm"
        variant="subtle"
        leftSection={<Icon icon={X} size={16} />}
        onClick={() => updateChat({ id: chat.id, isDeleteMsgsUIOn: false })}
      >
        {translator.__('cancel_word')}
      </Button>
    </div>
  );
}
