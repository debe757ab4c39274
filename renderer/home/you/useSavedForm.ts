import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import type { SavedEntries } from '../../foundation/session/savedEntries';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { SubmitResult } from '../actions/todayActions';
import { homeAccountKey } from '../homeAccountKey';

/**
 * A stored form. If it was sent, but no response has arrived, `key` is the idempotency key of the request. Otherwise,
 * `key` is empty.
 */
interface SavedForm<Form> {
  form: Form;
  key: string;
}

interface FormSettings<Form> {
  kept: SavedEntries<SavedForm<Form>>;
  /** Key of the stored form, for example the ID of the colleague to thank. */
  about: string;
  /** Returns the initial form. `last` is the form that the user has not finished, if there is one. */
  begin: (last: Form | undefined) => Form;
  failedText: string;
  onClose: () => void;
}

/**
 * State of a dialog's form, which survives a restart. `isUnsure` is true after a lost response. The dialog must then
 * lock the fields, so that a retry sends the same content and the server processes it only once.
 */
export function useSavedForm<Form>({ kept, about, begin, failedText, onClose }: FormSettings<Form>) {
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

  async function send(ask: (idempotencyKey: string) => Promise<SubmitResult>): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    key.current ||= crypto.randomUUID();
    const sent = { form, key: key.current };
    kept.keep(account, about, sent);
    setState((before) => ({ ...before, isSending: true, error: '' }));
    const result = await ask(sent.key);
    isBusy.current = false;
    const isUnsure = !result.ok && result.isUnsure === true;
    // If the user has closed the dialog during the request and written a new text, the new text must not be deleted.
    const isStillKept = kept.read(account, about)?.key === sent.key;
    if (isStillKept && !isUnsure) kept.keep(account, about, result.ok ? null : { form, key: '' });
    if (!isOpen.current) return;
    if (result.ok) {
      onClose();
      return;
    }
    if (!isUnsure) key.current = '';
    setState({ isSending: false, isUnsure, error: result.error || translator.__(failedText) });
  }

  return { ...state, form, write, close, send };
}
