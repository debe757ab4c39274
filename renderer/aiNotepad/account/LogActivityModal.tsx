import type { Id } from '../../server/endpoints/pathParts';

interface LogActivityModalProps {
  meetingId: Id;
  isOpen: boolean;
  onClose: () => void;
}

export function LogActivityModal(_: LogActivityModalProps) {
  return null;
}
