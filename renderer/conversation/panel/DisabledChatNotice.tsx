/*
 * Shows a message as a danger strip whose `alert` role makes screen readers announce it.
 */
import { TriangleAlert } from 'lucide-react';
import { Strip } from './strips/Strip';

export function DisabledChatNotice({ message }: { message: string }) {
  return (
    <Strip icon={TriangleAlert} look="danger" role="alert">
      {message}
    </Strip>
  );
}
