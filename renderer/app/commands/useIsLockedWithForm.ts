import { useEffect, useState } from 'react';
import { platform } from '../../foundation/platform/platform';

/**
 * Form fields whose text would be lost if the page were reloaded. The message box and notes are not included, because
 * they save their text while the user writes.
 */
const FORM_FIELDS =
  'textarea, input:not([type]), input[type="text"], :is([role="dialog"], fieldset) [contenteditable="true"]';

function isFilledIn(field: Element): boolean {
  const { readOnly, value = field.textContent } = field as Partial<HTMLInputElement>;
  return !readOnly && Boolean(value?.trim());
}

export const isFormFilledIn = (): boolean => [...document.querySelectorAll(FORM_FIELDS)].some(isFilledIn);

/** True while the screen is locked, if a form was partly filled in when it was locked. */
export function useIsLockedWithForm(): boolean {
  const [isLeft, setIsLeft] = useState(false);
  useEffect(() => {
    const look = (isLocked: unknown) => setIsLeft(isLocked === true && isFormFilledIn());
    return platform.ipc.on('screenlock', look);
  }, []);
  return isLeft;
}
