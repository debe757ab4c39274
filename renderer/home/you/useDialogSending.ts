import { useRef, useState } from 'react';
import { translator } from '../../foundation/text/translator';
import type { DialogAnswer } from '../actions/todayActions';

/**
 * Sends what a dialog holds. While nobody knows whether the server has it, `isUnsure` holds the fields: only the very same
 * may be sent again, and then the server does it once.
 */
export function useDialogSending(failedText: string) {
  const [state, setState] = useState({ isSending: false, isUnsure: false, error: '' });
  const key = useRef('');
  const isBusy = useRef(false);

  async function send(ask: (idempotencyKey: string) => Promise<DialogAnswer>): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    key.current ||= crypto.randomUUID();
    setState((last) => ({ ...last, isSending: true, error: '' }));
    const answer = await ask(key.current);
    isBusy.current = false;
    const isUnsure = !answer.ok && answer.isUnsure === true;
    if (!isUnsure) key.current = '';
    const error = answer.ok ? '' : answer.error || translator.__(failedText);
    setState({ isSending: false, isUnsure, error });
  }
  return { ...state, send };
}
