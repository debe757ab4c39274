import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';

/**
 * Reports why a jump failed. `isRead` is false when the server couldn't be reached, and true when the message no longer
 * exists.
 */
export function tellMessageNotFound(isRead = true): void {
  const words = (
    <>
      <Icon icon={TriangleAlert} size={16} /> {translator.__(isRead ? 'message_not_found' : 'chat_history_load_failed')}
    </>
  );
  showToast(words, 'error');
}
