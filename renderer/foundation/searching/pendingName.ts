import { useEffect, useState } from 'react';
import { useDiscardGuard } from '../controls/useDiscardGuard';
import { fillTemplate } from '../text/fillTemplate';

/**
 * Tells a sharing dialog the name in its search field, so that the dialog can warn before it closes if this person
 * hasn't been added.
 */
export function useReportPendingName(name: string, onNamed: (name: string) => void): void {
  useEffect(() => {
    onNamed(name);
    return () => onNamed('');
  }, [name, onNamed]);
}

/**
 * Asks for confirmation before closing a sharing dialog whose search field contains a name that hasn't been added. The
 * user may believe that this person already has access.
 */
export function usePendingNameGuard(onClose: () => void, resetKey: string) {
  const [named, onNamed] = useState('');
  const { requestDiscard, discardDialogProps } = useDiscardGuard(named !== '', {
    message: fillTemplate('chat_person_not_added', { name: named }),
    resetKey,
  });
  return { onNamed, close: () => requestDiscard(onClose), discardDialogProps };
}
