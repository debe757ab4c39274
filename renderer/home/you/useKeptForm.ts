import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import type { KeptEntries } from '../../foundation/session/keptEntries';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { SubmitResult } from '../actions/todayActions';
import { homeAccountKey } from '../homeAccountKey';

/**
 * A stored form. `key` is the idempotency key if the form was sent and the response was lost. Otherwise it is empty.
 */
interface KeptForm<Form> {
  form: Form;
  key: string;
}

interface FormSettings<Form> {
  kept: KeptEntries<KeptForm<Form>>;
  /** What the dialog is about, for example the ID of a colleague. A separate form is stored for each. */
  about: string;
  /** Returns the initial form. `last` is the form that the user has not finished, if there is one. */
  begin: (last: Form | undefined) => Form;
  failedText: string;
  onClose: () => void;
}

/**
 * State of a dialog's form. It survives a restart, until the form is sent or the dialog is closed. After a lost
 * response, `isUnsure` is true and the fields are locked: the form must be sent again with the same key and content, so
 * that the server processes it only once.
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
    // The user may have closed the dialog during the request, and opened it again with another text, which must not be
    // deleted.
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
