import type { Id } from '../../server/endpoints/pathParts';

interface CustomerAccountModalProps {
  meetingId: Id;
  isOpen: boolean;
  onClose: () => void;
}

export function CustomerAccountModal(_: CustomerAccountModalProps) {
  return null;
}
