/*
 * Lets the user write a poll and sends it to the room that the dialog was opened for. The text
 * lives in unfinishedPolls under the room's ID, not in component state: each edit writes a whole
 * new form there, and the fields show what comes back. The composer state supplies the room, the
 * submitting flag and any error. Posting goes through createPollAsync, which deletes the entry
 * after success, and closing goes through closePollDialog, which deletes it too.
 */
import { Alert, Button, Switch, TextInput } from '@mantine/core';
import { Plus, X } from 'lucide-react';
import { type SubmitEvent, useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import type { AppDispatch } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { selectComposerPoll } from '../composerSelectors';
import { POLL_MAX_OPTIONS, POLL_MIN_OPTIONS, POLL_OPTION_MAX_LENGTH, POLL_QUESTION_MAX_LENGTH } from '../composerSlice';
import { useUnfinishedEntry } from '../unsent/useUnfinishedEntry';
import { blankPollOptions } from './blankPollOptions';
import styles from './CreatePollModal.module.css';
import { closePollDialog, createPollAsync } from './pollActions';
import { unfinishedPolls } from './unfinishedPolls';

interface OptionsProps {
  options: string[];
  /**
   * Gets a complete new list, never the old one changed in place.
   */
  onChange: (options: string[]) => void;
  disabled: boolean;
}

const optionId = (place: number) => `create-poll-option-${place}`;

function Options({ options, onChange, disabled }: OptionsProps) {
  // Tells the effect that the list grew through the add button. Otherwise, focus would also jump
  // when a stored poll with more options appears or an option is removed.
  const isAdding = useRef(false);
  const last = options.length - 1;
  // The field of a new option exists only after the render, so add can't focus it by itself. With
  // two options, last goes from 1 to 2, and the field for place 2 gets the focus.
  useEffect(() => {
    if (isAdding.current) document.getElementById(optionId(last))?.focus();
    isAdding.current = false;
  }, [last]);
  const add = () => {
    isAdding.current = true;
    onChange([...options, '']);
  };
  // Fields are keyed by place, so later options move up into the existing fields and the last
  // field disappears. Of three options, removing place 1 focuses field 1, which then shows the
  // former third option. Removing place 2 also focuses field 1, because field 2 goes away.
  const remove = (place: number) => {
    onChange(options.toSpliced(place, 1));
    document.getElementById(optionId(place === last ? place - 1 : place))?.focus();
  };
  return (
    <fieldset className={styles.options}>
      <legend>
        {translator.__('chat_poll_options_legend')} <small>{translator.__('chat_poll_two_to_ten')}</small>
      </legend>
      {options.map((option, place) => {
        const number = place + 1;
        const label = fillTemplate('chat_poll_option_n', { number });
        return (
          <TextInput
            // biome-ignore lint/suspicious/noArrayIndexKey: options have no ID and no state of their own
            key={place}
            id={optionId(place)}
            data-testid="poll-option-input"
            dir="auto"
            autoComplete="off"
            aria-label={label}
            placeholder={label}
            maxLength={POLL_OPTION_MAX_LENGTH}
            disabled={disabled}
            value={option}
            onChange={({ currentTarget }) => onChange(options.with(place, currentTarget.value))}
            rightSection={
              options.length > POLL_MIN_OPTIONS && (
                <button
                  type="button"
                  className={controls.iconButton}
                  title={fillTemplate('chat_poll_remove_option_n', { number })}
                  disabled={disabled}
                  onClick={() => remove(place)}
                >
                  <Icon icon={X} size={16} />
                </button>
              )
            }
          />
        );
      })}
      {options.length < POLL_MAX_OPTIONS && (
        <Button
          variant="subtle"
          size="xs"
          className={styles.add}
          leftSection={<Icon icon={Plus} size={16} />}
          data-testid="poll-add-option"
          disabled={disabled}
          onClick={add}
        >
          {translator.__('chat_poll_add_option')}
        </Button>
      )}
    </fieldset>
  );
}

/**
 * Shared by all blank forms, so it must not be changed in place. Each edit spreads it into a new
 * object, and the options are copied by with, toSpliced or a spread.
 */
const EMPTY = { question: '', options: blankPollOptions(), allowMultiple: false };

/** Dialog for a new poll. It restores an unfinished one, for example after a restart. */
export function CreatePollModal() {
  const dispatch = useDispatch<AppDispatch>();
  const dialog = useSelector(selectComposerPoll);
  // Hooks must run at every render, so this is called even without a dialog; the key is then the
  // string 'undefined'.
  const [begun, write] = useUnfinishedEntry(unfinishedPolls, String(dialog?.roomId));
  const form = begun ?? EMPTY;
  const { question, options, allowMultiple } = form;
  const submitting = dialog?.submitting === true;
  useReturnFocus();

  const isAsked = question.trim() !== '';
  // Blank options don't count: 'Tea', ' ' and 'Coffee' make two. They may stay in the form, as
  // createPollAsync drops them.
  const filled = options.filter((option) => option.trim()).length;
  const canPost = !submitting && isAsked && filled >= POLL_MIN_OPTIONS;
  const submit = (event: SubmitEvent) => {
    // Without this, the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Repeated options pass this test but are refused by createPollAsync. The entry then stays, so
    // the user can correct it.
    if (canPost) void dispatch(createPollAsync(form));
  };
  // While the poll is being submitted, closePollDialog does nothing, in line with the disabled
  // buttons here.
  const close = () => dispatch(closePollDialog());
  return (
    <FormDialog
      opened={dialog !== null}
      hasMuch={isAsked && filled > 0}
      onClose={close}
      returnFocus={false}
      data-testid="create-poll-modal"
      closeOnEscape={!submitting}
      closeButtonProps={{ disabled: submitting }}
      title={<span id="create-poll-title">{translator.__('chat_create_poll')}</span>}
    >
      <form className={dialogStyles.form} onSubmit={submit}>
        {dialog?.error && (
          <Alert color="red" p="sm" role="alert" data-testid="poll-dialog-error">
            {dialog.error}
          </Alert>
        )}
        <TextInput
          id="create-poll-question"
          data-testid="poll-question"
          data-autofocus
          dir="auto"
          autoComplete="off"
          label={translator.__('chat_poll_question')}
          placeholder={translator.__('chat_poll_question_placeholder')}
          maxLength={POLL_QUESTION_MAX_LENGTH}
          disabled={submitting}
          value={question}
          onChange={({ currentTarget }) => write({ ...form, question: currentTarget.value })}
        />
        <Options options={options} onChange={(changed) => write({ ...form, options: changed })} disabled={submitting} />
        <Switch
          id="create-poll-multiple"
          data-testid="poll-allow-multiple"
          label={translator.__('chat_poll_allow_multiple')}
          disabled={submitting}
          checked={allowMultiple}
          onChange={({ currentTarget }) => write({ ...form, allowMultiple: currentTarget.checked })}
        />
        <div className={dialogStyles.buttons}>
          <Button variant="default" disabled={submitting} onClick={close}>
            {translator.__('cancel_word')}
          </Button>
          <Button type="submit" disabled={!canPost} data-testid="poll-post">
            {translator.__(submitting ? 'chat_poll_posting' : 'chat_post_poll')}
          </Button>
        </div>
      </form>
    </FormDialog>
  );
}
