/*
 * Draws a single dialog whose look depends on the request. `confirmDialogContent` turns the
 * request into content, and the fields of that content decide whether there is a checkbox, a name
 * to type or a second button. The component keeps only what the user ticks or types. It doesn't
 * close itself: the answer goes out through the callbacks, and the parent changes `isOpen`.
 */
import { Button, Checkbox, TextInput } from '@mantine/core';
import { useEffect, useState } from 'react';
import { translator } from '../text/translator';
import { confirmDialogContent, type DialogContent } from './confirmDialogContent';
import type { ConfirmRequest, Notice } from './confirmDialogSlice';
import { Dialog } from './Dialog';
import styles from './Dialog.module.css';

interface ConfirmDialogProps {
  isOpen: boolean;
  request: ConfirmRequest | Notice | null;
  onConfirm: (answer: { dontShowAgain: boolean }) => void;
  /**
   * Also called when the user closes the dialog with Escape, the close button or a click outside,
   * not only by the Cancel button.
   */
  onCancel: () => void;
  onAlternative?: () => void;
}

const nothing: DialogContent = { title: '', body: null, confirmLabel: '' };

/** Shows questions to the user, and notices with a single button. */
export function ConfirmDialog({ isOpen, request, onConfirm, onCancel, onAlternative }: ConfirmDialogProps) {
  const [dontShowAgain, setDontShowAgain] = useState(false);
  const [typedName, setTypedName] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the form for each new question
  useEffect(() => {
    // Without this, a tick or a typed name would carry over to the next question and could enable
    // its confirm button at once.
    setDontShowAgain(false);
    setTypedName('');
  }, [isOpen, request]);

  const content = confirmDialogContent(request) ?? nothing;
  const { other = 'cancel', backdrop = true, nameToType = '', namedButtons = false, isFinal = false } = content;
  // Without a second button, Escape, the close button and clicks outside are also turned off, so
  // the user can only confirm. A static backdrop turns off only the clicks outside.
  const isLocked = other === 'none';
  // Ignores case and the spaces around the typed text: " sales team " matches "Sales Team". True
  // if there is no name to type.
  const isNamed = !nameToType || typedName.trim().toLowerCase() === nameToType.toLowerCase();

  // `Dialog` focuses the first element that has `data-autofocus`: the name field if there is one,
  // otherwise Cancel if `isFinal` is set, otherwise the confirm button. Unmarked buttons get
  // undefined, not false, because React would write "false" into the attribute and the selector
  // would still match.
  return (
    <Dialog
      opened={isOpen}
      onClose={onCancel}
      zIndex={content.zIndex}
      className={content.className}
      size="md"
      withCloseButton={!isLocked}
      closeOnEscape={!isLocked}
      closeOnClickOutside={!isLocked && backdrop !== 'static'}
      title={
        <span className={styles.title}>
          {content.icon}
          {content.title}
        </span>
      }
    >
      <div className={styles.body}>{content.body}</div>
      {content.dontShowAgain && (
        <Checkbox
          id="confirm-dialog-dont-show-again"
          className={styles.field}
          label={translator.__('dont_show_again')}
          checked={dontShowAgain}
          onChange={(event) => setDontShowAgain(event.currentTarget.checked)}
        />
      )}
      {nameToType && (
        <TextInput
          className={styles.field}
          autoComplete="off"
          data-autofocus
          placeholder={translator.__('type_group_name_to_confirm')}
          aria-label={translator.__('type_group_name_to_confirm')}
          value={typedName}
          onChange={(event) => setTypedName(event.currentTarget.value)}
        />
      )}
      <div className={styles.buttons}>
        {other === 'cancel' && (
          <Button variant="default" data-autofocus={isFinal || undefined} onClick={onCancel}>
            {translator.__('cancel_word')}
          </Button>
        )}
        {other === 'alternative' && (
          <Button variant="default" title={content.alternativeLabel} onClick={onAlternative}>
            {content.alternativeLabel}
          </Button>
        )}
        <Button
          color={content.confirmColor === 'danger' ? 'red' : undefined}
          disabled={!isNamed}
          title={namedButtons ? content.confirmLabel : undefined}
          data-autofocus={nameToType || isFinal ? undefined : true}
          onClick={() => onConfirm({ dontShowAgain })}
        >
          {content.confirmLabel}
        </Button>
      </div>
    </Dialog>
  );
}
