/*
 * Shows the bar for selecting and deleting several messages while the chat's `isDeleteMsgsUIOn` is
 * set. The selection lives in `useChosenMessages`, which follows the checkboxes in the rows; the
 * bar reads it or replaces it as a whole. Deleting passes the selected IDs on to a dialog, and
 * cancelling resets the flag, which hides the bar.
 */
import { Button, Checkbox } from '@mantine/core';
import { Trash2, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { focusComposer } from '../../../composer/focus/focusComposer';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { showToast } from '../../../foundation/utils/showToast';
import type { Chat } from '../../../server/chatAdapters/records';
import styles from './notices.module.css';
import { useChosenMessages } from './useChosenMessages';

interface DeleteSelectionBarProps {
  chat: Pick<Chat, 'id' | 'isDeleteMsgsUIOn'>;
  /** Returns the loaded messages that the user may delete. */
  listDeletable: () => readonly string[];
  updateChat: (chat: Pick<Chat, 'id' | 'isDeleteMsgsUIOn'>) => void;
  openDeleteMessagesDialog: (messageIds: string[]) => void;
}

/** Milliseconds until the confirmation dialog has closed and released the focus. */
const QUESTION_GONE_MS = 300;

/** Moves the focus to the composer when the bar disappears together with its focused button. */
function useFocusAfter(isChoosing: boolean | undefined): void {
  useEffect(() => {
    if (!isChoosing) return;
    // The cleanup runs when the flag is reset and also when the bar is unmounted while the user is
    // still selecting.
    return () => {
      // When a focused element is removed, `body` becomes the active element. If something else
      // has the focus by now, it keeps it.
      setTimeout(() => document.activeElement === document.body && focusComposer(), QUESTION_GONE_MS);
    };
  }, [isChoosing]);
}

export function DeleteSelectionBar(props: DeleteSelectionBarProps) {
  const { chat, listDeletable, updateChat, openDeleteMessagesDialog } = props;
  const { chosen, choose } = useChosenMessages(chat.isDeleteMsgsUIOn);
  const [isAll, setAll] = useState(false);
  useFocusAfter(chat.isDeleteMsgsUIOn);
  // This has to stay below the hooks, because React needs the same hooks in each render.
  if (!chat.isDeleteMsgsUIOn) return null;
  const selectAll = (isChecked: boolean) => {
    const all = isChecked ? listDeletable() : [];
    choose(all);
    // The box stays unchecked if there is nothing that the user may delete.
    setAll(all.length > 0);
  };
  const deleteSelected = () => {
    // `chosen` is a ref: ticking a row doesn't render the bar, so the selection is read at the
    // time of the click.
    if (chosen.current.size === 0) showToast('please_select_messages_to_delete_!!', 'error');
    else openDeleteMessagesDialog([...chosen.current]);
  };
  const stop = () => {
    // The component can stay mounted while it returns null. Without this, the box would still be
    // checked when the bar appears again.
    setAll(false);
    updateChat({ id: chat.id, isDeleteMsgsUIOn: false });
  };
  return (
    <div className={styles.selection}>
      <Checkbox
        size="xs"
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
      <Button size="compact-sm" variant="subtle" leftSection={<Icon icon={X} size={16} />} onClick={stop}>
        {translator.__('cancel_word')}
      </Button>
    </div>
  );
}
