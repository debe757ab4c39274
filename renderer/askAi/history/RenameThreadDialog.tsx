/*
 * Asks for a new name of a conversation in a dialog. The form keeps the typed name itself and
 * passes it on trimmed, while the caller does the saving and reports progress and failure through
 * saving and error. The dialog is always drawn open, so the caller shows or hides it by rendering
 * it or not.
 */
import { Button, TextInput } from '@mantine/core';
import { type SubmitEvent, useEffect, useRef, useState } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';

interface RenameThreadDialogProps {
  title: string;
  saving: boolean;
  error?: string | null;
  onSave: (name: string) => void;
  onClose: () => void;
}

/**
 * Limits what can be typed, including spaces at the ends that are trimmed later.
 */
const MOST_CHARS = 100;

function NameForm({ title, saving, error, onSave, onClose }: RenameThreadDialogProps) {
  // The title is only the initial value. If it changes while the dialog is open, the typed name is
  // kept.
  const [name, setName] = useState(title);
  const field = useRef<HTMLInputElement>(null);
  // Selects the whole old name once after the first render, so that typing replaces it.
  useEffect(() => field.current?.select(), []);
  const isBlank = name.trim() === '';
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    // Checked here as well as on the button, so that no way of submitting the form saves a blank
    // name or saves twice.
    if (!isBlank && !saving) onSave(name.trim());
  };
  return (
    <form onSubmit={submit}>
      <TextInput
        ref={field}
        data-autofocus
        autoComplete="off"
        dir="auto"
        label={translator.__('ask_ai_thread_name')}
        maxLength={MOST_CHARS}
        disabled={saving}
        error={error && <span role="alert">{error}</span>}
        value={name}
        onChange={({ currentTarget }) => setName(currentTarget.value)}
      />
      <div className={dialog.buttons}>
        <Button variant="default" onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button type="submit" disabled={isBlank && !saving} loading={saving}>
          {translator.__('save_word')}
        </Button>
      </div>
    </form>
  );
}

/**
 * While the name is being saved, Escape, a click outside and the close button are switched off, so
 * that the dialog stays to show a failure.
 */
export const RenameThreadDialog = (props: RenameThreadDialogProps) => (
  <Dialog
    opened
    title={translator.__('ask_ai_thread_rename')}
    withCloseButton={!props.saving}
    closeOnEscape={!props.saving}
    closeOnClickOutside={!props.saving}
    onClose={props.onClose}
  >
    <NameForm {...props} />
  </Dialog>
);
