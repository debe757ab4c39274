/*
 * Holds back an action that would discard unsaved input until the user confirms it. The waiting
 * action is stored with the reset key of that moment, and the dialog counts as open only while
 * this key equals the current one. The caller renders the dialog with the returned props.
 */
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { translator } from '../text/translator';
import type { DiscardChangesDialogProps } from './DiscardChangesDialog';

interface DiscardGuardOptions {
  title?: string;
  message?: string;
  discardLabel?: string;
  /** When this value changes, an open confirmation dialog closes without running the action. */
  resetKey: string;
}

interface Question {
  action: () => void;
  resetKey: string;
}

export function useDiscardGuard(unsaved: boolean, { title, message, discardLabel, resetKey }: DiscardGuardOptions) {
  const [asked, setAsked] = useState<Question | null>(null);
  // Lets `requestDiscard` stay the same function across renders and still read the latest values.
  const latest = useRef({ unsaved, resetKey });
  useLayoutEffect(() => {
    latest.current = { unsaved, resetKey };
  });
  const question = asked?.resetKey === resetKey ? asked : null;

  /** Runs the action immediately if nothing is unsaved, otherwise after the user has confirmed. */
  const requestDiscard = useCallback((action: () => void): void => {
    if (latest.current.unsaved) setAsked({ action, resetKey: latest.current.resetKey });
    else action();
  }, []);
  const cancelDiscard = useCallback(() => setAsked(null), []);

  const discardDialogProps: DiscardChangesDialogProps = {
    isOpen: question !== null,
    title: title || translator.__('discard_title'),
    message: message || translator.__('discard_message'),
    discardLabel,
    onCancel: cancelDiscard,
    onDiscard: () => {
      // Closes the dialog before the action runs. `question` still holds the action, because it
      // belongs to this render.
      setAsked(null);
      question?.action();
    },
  };
  return { requestDiscard, cancelDiscard, discardDialogProps };
}
