/*
 * Shows a form for the user's custom status: an emoji, a text and the time after which it is
 * cleared. The form displays the status in `own` until the first change, and from then on a local
 * draft. Typing, emoji selection and quick picks all go through `change`, and submitting passes
 * the whole draft to the parent. The parent runs the request and reports back through `saving` and
 * `error`; while `saving` is true, the controls are disabled and the dialog can't be dismissed.
 */
import { Button, NativeSelect, TextInput } from '@mantine/core';
import { Smile } from 'lucide-react';
import { type SubmitEvent, useRef, useState } from 'react';
import { EmojiPickerPanel } from '../../composer/pieces/EmojiPickerPanel';
import { Icon } from '../../foundation/controls/Icon';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import type { OwnStatus } from '../../server/chatAdapters/records';
import { type ClearAfter, clearAfterChoices, MOST_STATUS_LETTERS, statusPresets } from '../status/statusChoices';
import { defaultClearAfter } from '../status/statusLabels';
import styles from './ownProfileDialogs.module.css';

interface StatusForm {
  emoji: string;
  text: string;
  clearAfter: ClearAfter;
}

interface SetStatusModalProps {
  saving: boolean;
  error: string | null;
  own: OwnStatus | null;
  onSave: (status: StatusForm) => void;
  onClear: () => void;
  onClose: () => void;
}

/**
 * Missing fields become empty strings, because the text input is controlled and needs a string
 * from the first render on.
 */
const formOf = (own: OwnStatus | null): StatusForm => ({
  emoji: own?.emoji ?? '',
  text: own?.text ?? '',
  clearAfter: defaultClearAfter(own),
});

const labelOf = (choice: ClearAfter): string =>
  translator.__(clearAfterChoices.find(({ value }) => value === choice)?.labelKey ?? '');

/**
 * A quick pick supplies all three fields and so replaces the whole draft. The translated label
 * itself becomes the status text, so the text is saved in the language in use at that moment.
 * Nothing is saved until the user submits the form.
 */
function QuickPicks({ isDisabled, onPick }: { isDisabled: boolean; onPick: (status: StatusForm) => void }) {
  return (
    <fieldset className={styles.picks}>
      <legend>{translator.__('chat_status_quick_picks')}</legend>
      {statusPresets.map(({ key, emoji, labelKey, clearAfter }) => (
        <button
          key={key}
          type="button"
          disabled={isDisabled}
          onClick={() => onPick({ emoji, text: translator.__(labelKey), clearAfter })}
        >
          <span>{emoji}</span>
          {translator.__(labelKey)}
          <small>{labelOf(clearAfter)}</small>
        </button>
      ))}
    </fieldset>
  );
}

export function SetStatusModal(props: SetStatusModalProps) {
  const { saving, error, own, onSave, onClear, onClose } = props;
  /** Null until the user changes something. Until then, the form shows the status from the server. */
  const [edited, setEdited] = useState<StatusForm | null>(null);
  const [isPicking, setPicking] = useState(false);
  const emojiButton = useRef<HTMLButtonElement>(null);
  const textField = useRef<HTMLInputElement>(null);
  // As long as `edited` is null, a status that arrives late from the server still appears in the
  // form.
  const form = edited ?? formOf(own);
  // Starts from the displayed form, so the first change also copies the untouched fields into the
  // draft. Later updates of `own` no longer alter what the user sees.
  const change = (fields: Partial<StatusForm>) => setEdited({ ...form, ...fields });
  // The picker is removed from the page together with the focused element in it. Focusing the
  // emoji button keeps keyboard users at the place where they opened it.
  const fold = () => {
    setPicking(false);
    emojiButton.current?.focus();
  };
  // Used for choosing an emoji, removing it and quick picks. Unlike `fold`, it moves on to the
  // text field.
  const pick = (fields: Partial<StatusForm>) => {
    change(fields);
    setPicking(false);
    // The user types the text next, or saves with Enter.
    textField.current?.focus();
  };

  // Refers to the status from the server and not to the draft, so "Clear status" stays available
  // while the user edits.
  const isSet = Boolean(own?.emoji || own?.text);
  // An empty form can be saved only over an existing status. With "Lunch" set, deleting the text
  // leaves the button enabled; with no status set, a text of two spaces is trimmed to nothing and
  // the button stays disabled.
  const canSave = !saving && (isSet || Boolean(form.emoji || form.text.trim()));
  const submit = (event: SubmitEvent) => {
    // Without this, the browser would submit the form itself and reload the page. The check after
    // it applies the button's rule to every submit event, including one caused by Enter.
    event.preventDefault();
    if (canSave) onSave(form);
  };
  // During a save, Escape, clicks outside, the close button and "Cancel" are all blocked, so the
  // dialog is still there to show an error if the request fails.
  return (
    <Dialog
      opened
      onClose={onClose}
      closeOnEscape={!saving}
      // A click outside the dialog must not discard the user's changes.
      closeOnClickOutside={!saving && !edited}
      closeButtonProps={{ disabled: saving }}
      title={translator.__('chat_set_a_status')}
    >
      <form onSubmit={submit}>
        {error && (
          <p className={styles.error} role="alert">
            {error}
          </p>
        )}
        <div className={styles.statusField}>
          <button
            ref={emojiButton}
            type="button"
            className={styles.emoji}
            title={translator.__('chat_choose_emoji')}
            aria-label={translator.__('chat_choose_emoji')}
            aria-expanded={isPicking}
            disabled={saving}
            onClick={() => setPicking(!isPicking)}
          >
            {form.emoji || <Icon icon={Smile} />}
          </button>
          <TextInput
            ref={textField}
            data-autofocus
            dir="auto"
            autoComplete="off"
            maxLength={MOST_STATUS_LETTERS}
            aria-label={translator.__('chat_whats_your_status')}
            placeholder={translator.__('chat_whats_your_status')}
            disabled={saving}
            value={form.text}
            onChange={({ currentTarget }) => change({ text: currentTarget.value })}
          />
        </div>
        {isPicking && (
          <div className={styles.picker}>
            <EmojiPickerPanel show autoFocus onLeave={fold} onEmojiSelect={({ native }) => pick({ emoji: native })} />
            {form.emoji && (
              <Button size="xs" variant="default" onClick={() => pick({ emoji: '' })}>
                {translator.__('chat_remove_emoji')}
              </Button>
            )}
          </div>
        )}
        <QuickPicks isDisabled={saving} onPick={pick} />
        <NativeSelect
          label={translator.__('chat_clear_after')}
          disabled={saving}
          value={form.clearAfter}
          data={clearAfterChoices.map(({ value, labelKey }) => ({ value, label: translator.__(labelKey) }))}
          onChange={({ currentTarget }) => change({ clearAfter: currentTarget.value as ClearAfter })}
        />
        <p className={styles.hint}>{translator.__('chat_status_hint')}</p>
        <div className={dialogStyles.buttons}>
          {isSet && (
            <Button variant="subtle" className={styles.apart} disabled={saving} onClick={onClear}>
              {translator.__('chat_clear_status')}
            </Button>
          )}
          <Button variant="default" disabled={saving} onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button type="submit" disabled={!canSave}>
            {translator.__(saving ? 'chat_saving' : 'chat_save_status')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
