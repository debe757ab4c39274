import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import type { KeptEntries } from '../../foundation/session/keptEntries';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { DialogAnswer } from '../actions/todayActions';
import { homeAccountKey } from '../homeAccountKey';

/** What stands in a dialog, and the name under which it was sent, while nobody knows whether the server has it. */
interface KeptForm<Form> {
  form: Form;
  key: string;
}

interface FormSettings<Form> {
  kept: KeptEntries<KeptForm<Form>>;
  /** What the dialog is about: another one begins with a form of its own. */
  about: string;
  /** Gives the form to begin with; `last` is what was left the last time. */
  begin: (last: Form | undefined) => Form;
  failedText: string;
  onClose: () => void;
}

/**
 * The form of a dialog. It outlives the page until it is sent, or the dialog closed. While nobody knows whether the server
 * has it, `isUnsure` holds the fields: only the very same may be sent again, and then the server does it once.
 */
export function useKeptForm<Form>({ kept, about, begin, failedText, onClose }: FormSettings<Form>) {
  const { getState } = useStore<RootState>();
  const [account] = useState(() => homeAccountKey(getState()));
  const [last] = useState(() => kept.read(account, about));
  const key = useRef(last?.key ?? '');
  const [form, setForm] = useState(() => (last?.key ? last.form : begin(last?.form)));
  const [state, setState] = useState({
    isSending: false,
    isUnsure: key.current !== '',
    error: key.current && translator.__(failedText),
  });
  const isBusy = useRef(false);
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const write = (next: Form) => {
    setForm(next);
    kept.keep(account, about, { form: next, key: '' });
  };
  const close = () => {
    kept.keep(account, about, null);
    onClose();
  };

  async function send(ask: (idempotencyKey: string) => Promise<DialogAnswer>): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    key.current ||= crypto.randomUUID();
    const sent = { form, key: key.current };
    kept.keep(account, about, sent);
    setState((before) => ({ ...before, isSending: true, error: '' }));
    const answer = await ask(sent.key);
    isBusy.current = false;
    const isUnsure = !answer.ok && answer.isUnsure === true;
    // The dialog may have been closed, and opened for something else.
    const isStillKept = kept.read(account, about)?.key === sent.key;
    if (isStillKept && !isUnsure) kept.keep(account, about, answer.ok ? null : { form, key: '' });
    if (!isOpen.current) return;
    if (answer.ok) {
      onClose();
      return;
    }
    if (!isUnsure) key.current = '';
    setState({ isSending: false, isUnsure, error: answer.error || translator.__(failedText) });
  }

  return { ...state, form, write, close, send };
}
