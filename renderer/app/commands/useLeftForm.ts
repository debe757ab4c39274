import { useEffect, useState } from 'react';
import { platform } from '../../foundation/platform/platform';

/** Messages and notes are kept as they are written; in these lies what is gone with the page. */
const FORM_FIELDS =
  'textarea, input:not([type]), input[type="text"], :is([role="dialog"], fieldset) [contenteditable="true"]';

function isFilledIn(field: Element): boolean {
  const { readOnly, value = field.textContent } = field as Partial<HTMLInputElement>;
  return !readOnly && Boolean(value?.trim());
}

export const isFormFilledIn = (): boolean => [...document.querySelectorAll(FORM_FIELDS)].some(isFilledIn);

/** Whether somebody has locked their computer over a form that is half filled in. */
export function useLeftForm(): boolean {
  const [isLeft, setIsLeft] = useState(false);
  useEffect(() => {
    const look = (isLocked: unknown) => setIsLeft(isLocked === true && isFormFilledIn());
    return platform.ipc.on('screenlock', look);
  }, []);
  return isLeft;
}
