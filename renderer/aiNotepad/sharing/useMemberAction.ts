import { useEffect, useRef, useState } from 'react';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';

interface MemberAction {
  isBusy: boolean;
  error: string | null;
  setError: (text: string | null) => void;
  /** Returns true on success. An error is shown in the dialog, or in a toast if the dialog has been closed. */
  run: (work: () => Promise<unknown>, failureKey: string, successKey?: string | null) => Promise<boolean>;
}

/** Runs the actions of a sharing dialog. The dialog disables its buttons while `isBusy` is true. */
export function useMemberAction(isOpen: boolean): MemberAction {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const isShown = useRef(isOpen);
  useEffect(() => {
    isShown.current = isOpen;
    return () => {
      isShown.current = false;
    };
  }, [isOpen]);
  return {
    isBusy,
    error,
    setError,
    async run(work, failureKey, successKey) {
      setBusy(true);
      setError(null);
      try {
        await work();
        if (successKey) showToast(successKey, 'success');
        return true;
      } catch {
        if (isShown.current) setError(translator.__(failureKey));
        else showToast(failureKey, 'error');
        return false;
      } finally {
        setBusy(false);
      }
    },
  };
}
