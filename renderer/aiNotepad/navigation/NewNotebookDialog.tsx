/*
 * Asks for the name of a new notebook and passes it to `onCreate`. `NameForm` holds the typed name
 * and the error, and checks the name before the request. The busy state lives in the dialog around
 * it, because it also decides whether Escape or an outside click may close the dialog. Success
 * closes nothing here: the parent has to change `isOpen`.
 */
import { Button, TextInput } from '@mantine/core';
import { type SubmitEvent, useRef, useState } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { hasWordCharacter, maxNotebookTitleChars, sameNotebookTitle } from '../noteText/noteTitles';
import type { NotepadNotebook } from '../records/notebookRecords';

interface NewNotebookDialogProps {
  isOpen: boolean;
  isOnline: boolean;
  existingTitles?: readonly string[];
  /** Resolves to null when the server rejects the name. Rejects when the server can't be reached. */
  onCreate: (title: string) => Promise<NotepadNotebook | null>;
  onCancel: () => void;
}

interface NameFormProps extends Omit<NewNotebookDialogProps, 'isOpen'> {
  onBusy: (isBusy: boolean) => void;
  isBusy: boolean;
}

function NameForm({ isOnline, existingTitles = [], isBusy, onBusy, onCreate, onCancel }: NameFormProps) {
  const [name, setName] = useState('');
  const [error, setError] = useState<string | null>(null);
  const field = useRef<HTMLInputElement>(null);
  // The checks and the request use the trimmed name, so "  Work " is created as "Work". The field
  // keeps the untrimmed one, or a space typed between two words would vanish at once.
  const title = name.trim();
  const canCreate = title !== '' && !isBusy && isOnline;

  // Shows the reason and puts the cursor back in the field. The typed name stays, so that the user
  // can correct it.
  function refuse(reason: string): void {
    setError(reason);
    field.current?.focus();
  }

  async function submit(event: SubmitEvent): Promise<void> {
    event.preventDefault();
    // The button's `disabled` is false while a request runs, so this check keeps a second submit
    // from creating the notebook twice.
    if (!canCreate) return;
    if (!hasWordCharacter(title)) return refuse(translator.__('ai_notepad_new_notebook_needs_words'));
    if (existingTitles.some((known) => sameNotebookTitle(known, title)))
      return refuse(translateFormat('ai_notepad_new_notebook_duplicate', { title }));
    onBusy(true);
    setError(null);
    // Both outcomes become a value: null for success, otherwise a text key. A rejected promise
    // therefore doesn't skip `onBusy(false)`, which would leave the dialog locked.
    const failure = await onCreate(title).then(
      (notebook) => (notebook ? null : 'ai_notepad_new_notebook_failed'),
      () => 'request_unreachable',
    );
    onBusy(false);
    if (failure) refuse(translator.__(failure));
  }

  return (
    <form onSubmit={(event) => void submit(event)}>
      <TextInput
        ref={field}
        data-autofocus
        autoComplete="off"
        label={translator.__('ai_notepad_new_notebook_label')}
        placeholder={translator.__('ai_notepad_new_notebook_placeholder')}
        maxLength={maxNotebookTitleChars}
        disabled={!isOnline}
        readOnly={isBusy}
        error={error}
        description={isOnline ? undefined : translator.__('ai_notepad_new_notebook_offline')}
        inputWrapperOrder={['label', 'input', 'description', 'error']}
        value={name}
        onChange={({ currentTarget }) => {
          setName(currentTarget.value);
          setError(null);
        }}
      />
      <div className={dialog.buttons}>
        <Button variant="default" disabled={isBusy} onClick={onCancel}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <Button type="submit" disabled={!canCreate && !isBusy} loading={isBusy}>
          {translator.__('ai_notepad_create')}
        </Button>
      </div>
    </form>
  );
}

export function NewNotebookDialog({ isOpen, ...form }: NewNotebookDialogProps) {
  const [isBusy, setBusy] = useState(false);
  return (
    <Dialog
      opened={isOpen}
      onClose={form.onCancel}
      closeOnEscape={!isBusy}
      closeOnClickOutside={!isBusy}
      title={translator.__('ai_notepad_new_notebook_title')}
    >
      <NameForm {...form} isBusy={isBusy} onBusy={setBusy} />
    </Dialog>
  );
}
