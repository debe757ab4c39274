import { useEffect, useState } from 'react';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { fillTemplate } from '../text/fillTemplate';

/** Reports a name that is in the field of a sharing dialog, but hasn't been added yet. */
export function useNamed(name: string, onNamed: (name: string) => void): void {
  useEffect(() => {
    onNamed(name);
    return () => onNamed('');
  }, [name, onNamed]);
}

/**
 * Asks before a sharing dialog closes while a name in its field hasn't been added. The user may believe that this
 * person has access already.
 */
export function useNamedGuard(onClose: () => void, resetKey: string) {
  const [named, onNamed] = useState('');
  const { requestDiscard, discardDialogProps } = useDiscardGuard(named !== '', {
    message: fillTemplate('chat_person_not_added', { name: named }),
    resetKey,
  });
  return { onNamed, close: () => requestDiscard(onClose), discardDialogProps };
}
