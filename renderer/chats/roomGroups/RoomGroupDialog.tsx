import { Button, TextInput } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { type SubmitEvent, useEffect, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { CHAT_LIST } from '../rows/listedChats';
import styles from './RoomGroupDialog.module.css';
import type { RoomGroupDialogState } from './roomGroupsSlice';

type Mode = RoomGroupDialogState['mode'];

const roomGroupDialogLabels: Record<Mode, { title: string; submit: string }> = {
  create: { title: 'chat_room_group_new_title', submit: 'chat_room_group_create' },
  rename: { title: 'chat_room_group_rename_title', submit: 'chat_room_group_save' },
  delete: { title: 'chat_room_group_delete', submit: 'chat_room_group_delete' },
};

interface RoomGroupDialogProps {
  isOpen: boolean;
  mode: Mode;
  name: string;
  maxLength: number;
  saving: boolean;
  error: string | null;
  onCancel: () => void;
  onSubmit: (text: string) => void;
}

/**
 * Focuses the chat list after a group was deleted. The focus can't return to the group's menu, which was deleted too.
 */
function focusListWhenLost(): void {
  if (document.activeElement === document.body) document.querySelector<HTMLElement>(`[${CHAT_LIST}]`)?.focus();
}

/** Asks for the name of a new or renamed group, or whether to delete a group. */
export function RoomGroupDialog(props: RoomGroupDialogProps) {
  const { isOpen, mode, name, maxLength, saving, error, onCancel, onSubmit } = props;
  const [text, setText] = useState(name);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each dialog starts with the name that its group has then, and keeps what the user types if the group is renamed on another device
  useEffect(() => {
    if (isOpen) setText(name);
  }, [isOpen, mode]);

  const isDeletion = mode === 'delete';
  const isNewName = text.trim() !== '' && !(mode === 'rename' && text.trim() === name.trim());
  const canSubmit = !saving && (isDeletion || isNewName);
  const { title, submit } = roomGroupDialogLabels[mode];
  const onFormSubmit = (event: SubmitEvent) => {
    event.preventDefault();
    if (canSubmit) onSubmit(text);
  };
  return (
    <Dialog
      opened={isOpen}
      onClose={onCancel}
      onExitTransitionEnd={focusListWhenLost}
      size="sm"
      closeOnEscape={!saving}
      closeOnClickOutside={!saving}
      closeButtonProps={{ disabled: saving }}
      title={
        <span className={styles.title}>
          {isDeletion && <Icon icon={TriangleAlert} className={styles.warning} />}
          {translator.__(title)}
        </span>
      }
    >
      <form onSubmit={onFormSubmit}>
        {isDeletion ? (
          <div tabIndex={-1} data-autofocus>
            <p className={styles.question}>{fillTemplate('chat_room_group_delete_question', { name })}</p>
            <p className={styles.note}>{translator.__('chat_room_group_delete_body')}</p>
            {error && (
              <p className={styles.error} role="alert">
                {error}
              </p>
            )}
          </div>
        ) : (
          <TextInput
            label={translator.__('chat_room_group_name_label')}
            placeholder={translator.__('chat_room_group_name_placeholder')}
            data-autofocus
            autoComplete="off"
            dir="auto"
            maxLength={maxLength}
            disabled={saving}
            error={error}
            value={text}
            // The user can then type the new name at once. Typed text isn't selected when the user returns to the window.
            onFocus={({ currentTarget }) => currentTarget.value === name && currentTarget.select()}
            onChange={({ currentTarget }) => setText(currentTarget.value)}
          />
        )}
        {!isDeletion && <p className={styles.counter}>{`${text.length}/${maxLength}`}</p>}
        <div className={dialogStyles.buttons}>
          <Button variant="default" disabled={saving} onClick={onCancel}>
            {translator.__('cancel_word')}
          </Button>
          <Button type="submit" color={isDeletion ? 'red' : undefined} disabled={!canSubmit} loading={saving}>
            {translator.__(submit)}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
