import { useEffect, useState } from 'react';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { fillTemplate } from '../text/fillTemplate';

/** For the field of a dialog that shares: tells who is named there and has no access yet. */
export function useNamed(name: string, onNamed: (name: string) => void): void {
  useEffect(() => {
    onNamed(name);
    return () => onNamed('');
  }, [name, onNamed]);
}

/** Asks before such a dialog closes over them: whoever has chosen somebody believes that it is done. */
export function useNamedGuard(onClose: () => void, resetKey: string) {
  const [named, onNamed] = useState('');
  const { requestDiscard, discardDialogProps } = useDiscardGuard(named !== '', {
    message: fillTemplate('chat_person_not_added', { name: named }),
    resetKey,
  });
  return { onNamed, close: () => requestDiscard(onClose), discardDialogProps };
}
